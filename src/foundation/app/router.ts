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
      // After loading the page, the login screen comes first; registration and password reset are opened from there.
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
    // i18n has already read the language from the address.
    { path: '/:language(en|zh)/mnav/:screen?', redirect: ({ params }) => `/mnav/${params.screen}` },
    // Not `redirect`: in the main frame, which can't be left this way, the unknown address would stay in the address
    // line.
    { path: '/:unknown(.*)', component: LoginFrame, beforeEnter: () => '/' },
  ],
})

router.beforeEach((to, from) => {
  session.user ??= readSession()
  if (to.name === 'mnav' && from.name !== 'mnav' && !readSession()) return { name: 'login' }
})

// Only the login form can be shown before the styles of all controls are loaded.
router.beforeResolve(async ({ name }) => {
  if (name !== 'login') await controlStyles()
})
