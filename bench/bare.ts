import 'element-plus/dist/index.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { createRouter, createWebHashHistory } from 'vue-router'
import BarePage from './BarePage.vue'

/** Pages that are made only of Vue and Element Plus, to compare the client with: a login form, tables, and an editor's lines. */
const router = createRouter({
  history: createWebHashHistory(),
  routes: [
    { path: '/login', component: () => import('./BareLogin.vue') },
    { path: '/table', component: () => import('./BareTables.vue') },
    { path: '/lines', component: () => import('./BareLines.vue') },
  ],
})
createApp(BarePage).use(createPinia()).use(router).mount('#app')
