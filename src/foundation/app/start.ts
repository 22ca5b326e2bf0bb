import { createPinia } from 'pinia'
import { createApp } from 'vue'
import 'element-plus/dist/index.css'
import '../theme.css'
import { loadTexts } from '../i18n'
import App from './App.vue'
import type { Area } from './area'
import { basicinfo, loadConfiguration } from './config'
import { router } from './router'
import { register } from './screens'

/** Sets the page up: configuration and texts first, since every screen needs them when it is created. */
export async function start(areas: Area[]) {
  register(areas)
  await Promise.all([loadConfiguration(), loadTexts()])
  document.title = basicinfo.title
  createApp(App).use(createPinia()).use(router).mount('#app')
}
