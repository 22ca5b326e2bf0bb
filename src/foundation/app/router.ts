import { createRouter, createWebHashHistory } from 'vue-router'
import { readSession, session } from '../session/session'

export const router = createRouter({
  history: createWebHashHistory(),
  routes: [
    {
      path: '/',
      name: 'splash',
      component: () => import('../login/LoginFrame.vue'),
      redirect: '/login',
      children: [
        { path: '/login', name: 'login', component: () => import('../login/LoginScreen.vue') },
        { path: '/register', name: 'register', component: () => import('../login/RegisterScreen.vue') },
        { path: '/findpwd', name: 'findpwd', component: () => import('../login/ResetScreen.vue') },
      ],
    },
    { path: '/mnav/:screen?', name: 'mnav', component: () => import('../frame/MainFrame.vue') },
    { path: '/:unknown(.*)', redirect: '/' },
  ],
})

router.beforeEach((to) => {
  session.user ??= readSession()
  if (to.name === 'mnav' && !readSession()) return { name: 'login' }
})
