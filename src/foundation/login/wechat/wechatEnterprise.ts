import { defineStore } from 'pinia'
import { $http, type RequestOptions } from '../../server/http'
import { queryText } from '../../util/objects'
import { saveSession, type LoginRecord } from '../../session/session'

/** What the enterprise-WeChat screens hand each other. */
export const useWechatEnterprise = defineStore('wechatEnterprise', {
  state: () => ({
    /** The visitor's id at WeChat, good for binding it to an account. */
    wechatUserOpenId: '',
    /** Where WeChat asks the visitor whether he lets this service know him. */
    authUrl: '',
  }),
  actions: {
    /** True: the id is bound to an account, and its user is logged in now. */
    async loginWithOpenId(openId: string, options?: RequestOptions) {
      this.wechatUserOpenId = openId
      const { data } = await $http.get<{ exists: boolean; userInfo: LoginRecord } | null>(
        'wechatEnterpriseRequest/loginWithOpenId' + queryText({ openId }),
        options,
      )
      if (!data?.exists || !data.userInfo?.token) return false
      saveSession(data.userInfo)
      return true
    },
  },
})
