import { START_LOCATION, createRouter, createWebHashHistory } from 'vue-router'
import LoginFrame from '../login/LoginFrame.vue'
import LoginScreen from '../login/LoginScreen.vue'
import { readSession, session } from '../session/session'
import { controlStyles } from './controlStyles'

export const router = createRouter({
  history: createWebHashHistory(),
  routes: [
    {
      path: '/',
      name: 'splash',
      component: LoginFrame,
      redirect: '/login',
      // A page always opens on the login screen; registration and password reset are reached from there.
      beforeEnter: (to, from) => from !== START_LOCATION || to.name === 'login' || { name: 'login' },
      children: [
        { path: '/login', name: 'login', component: LoginScreen },
        { path: '/register', name: 'register', component: () => import('../login/RegisterScreen.vue') },
        { path: '/findpwd', name: 'findpwd', component: () => import('../login/ResetScreen.vue') },
      ],
    },
    {
      path: '/wechatEnterpriseLogin',
      name: 'wechatEnterpriseLogin',
      component: () => import('../login/wechat/WechatFrame.vue'),
      children: [
        {
          path: '/wechatLogin',
          name: 'wechatLogin',
          component: () => import('../login/wechat/WechatLoginScreen.vue'),
        },
        {
          path: '/wechatRegister',
          name: 'wechatRegister',
          component: () => import('../login/wechat/WechatRegisterScreen.vue'),
        },
      ],
    },
    {
      path: '/agentGateWay',
      name: 'agentGateWay',
      component: () => import('../login/wechat/AgentGateway.vue'),
    },
    { path: '/mnav/:screen?', name: 'mnav', component: () => import('../frame/MainFrame.vue') },
    // The language has been read from the address by then.
    { path: '/:language(en|zh)/mnav/:screen?', redirect: ({ params }) => `/mnav/${params.screen}` },
    // No redirect of the route's own: inside the main frame, an unknown address gives way like any other.
    { path: '/:unknown(.*)', component: LoginFrame, beforeEnter: () => '/' },
  ],
})

router.beforeEach((to, from) => {
  session.user ??= readSession()
  if (to.name === 'mnav' && from.name !== 'mnav' && !readSession()) return { name: 'login' }
})

// Only the login form shows without the styles of all controls.
router.beforeResolve(async ({ name }) => {
  if (name !== 'login') await controlStyles()
})
