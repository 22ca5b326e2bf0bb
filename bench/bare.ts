import 'element-plus/dist/index.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { createRouter, createWebHashHistory } from 'vue-router'
import BarePage from './BarePage.vue'

/** The least page with the client's framework: a login form, tables and the lines of an editor, each at its address. */
const router = createRouter({
  history: createWebHashHistory(),
  routes: [
    { path: '/login', component: () => import('./BareLogin.vue') },
    { path: '/table', component: () => import('./BareTables.vue') },
    { path: '/lines', component: () => import('./BareLines.vue') },
  ],
})
createApp(BarePage).use(createPinia()).use(router).mount('#app')
