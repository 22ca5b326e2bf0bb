import { defineStore } from 'pinia'
import { $http, type RequestOptions } from '../../server/http'
import { queryText } from '../../util/objects'
import { saveSession, type LoginRecord } from '../../session/session'

/** Shared by the screens of enterprise WeChat. */
export const useWechatEnterprise = defineStore('wechatEnterprise', {
  state: () => ({
    /** The visitor's id at WeChat. His next login or registration binds it to his account. */
    wechatUserOpenId: '',
    /** WeChat's page that asks the visitor for his consent. */
    authUrl: '',
  }),
  actions: {
    /** Logs the visitor in if his id is bound to an account; else returns false. */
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
