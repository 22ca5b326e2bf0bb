import { defineStore } from 'pinia'
import { $tmMessage, basicinfo } from '@/foundation'
import { toastOnError } from '@/foundation/kit'
import { cleanups } from '../cleanups'
import { getPageStaticInfo, getPreservedToken, revokeToken, savePageStatistics, updatePage } from './facebook.api'
import type { FbPageRecord, FbPageStatistics } from './facebook.types'
import { FacebookSDK } from './graph/FacebookSDK'
import type { GraphAuthor, GraphPage, GraphPageDetail } from './graph/graph.types'
import { importHistory } from './history'
import { countPage } from './statistics'

export const sdk = new FacebookSDK()
/** Facebook's number for a token that is no longer valid. */
const tokenEnded = 190

const facebookOptions = () => ({ appId: basicinfo.facebookAppId, version: basicinfo.graphVersion, proxy: '' })

/**
 * The user's Facebook login, his pages and their statistics. Actions remember the token with which they begin, and drop
 * their answers if it has changed meanwhile: by a revocation, another login or another user.
 */
export const useFacebook = defineStore('facebook', {
  state: () => ({
    /** The Facebook user's token, which the service keeps for him. */
    serverToken: '',
    loginState: false,
    /** The stored login is being checked. */
    connecting: false,
    facebookUser: { id: '', name: '' } as GraphAuthor,
    pageList: [] as GraphPage[],
    defaultPageIndex: 0,
    /** One record for each page; undefined until the stored ones have been read. */
    pageStatics: undefined as FbPageStatistics[] | undefined,
    syncStatistics: false,
    /** Whether the pages' history is being imported, and the progress. */
    loadingState: false,
    loadingMessage: '',
  }),

  getters: {
    /** The first page, if the chosen one is no longer in the list. */
    currentPage: ({ pageList, defaultPageIndex }): GraphPage | undefined => pageList[defaultPageIndex] ?? pageList[0],
    /** The page with this id, which answers the people who wrote on it; else the current page. */
    pageFor(): (pageId: string) => GraphPage | undefined {
      return (pageId) => this.pageList.find(({ id }) => id === pageId) ?? this.currentPage
    },
  },

  actions: {
    initFacebookClient() {
      cleanups.add(reset)
      sdk.initClientWithOptions(facebookOptions()).onFailure = () =>
        $tmMessage('Facebook request failed,please do it again.', 'warning')
    },

    /** Logs in with the token that the service has kept. */
    async start() {
      this.initFacebookClient()
      const tokenBefore = this.serverToken
      this.connecting = true
      try {
        const reply = await toastOnError(getPreservedToken())
        // A new login, or a revocation, is newer than this answer.
        if (this.serverToken !== tokenBefore) return
        if (reply?.data) return await this.logIn(reply.data)
        this.forget()
        if (!reply?.ok) return
      } finally {
        this.connecting = false
      }
      $tmMessage('Not Authorized. Click "Facebook Authorization" to Authorize', 'warning', 5000)
    },

    async logIn(token: string) {
      this.serverToken = token
      const user = await sdk.getUserInfo(token)
      if (this.serverToken !== token) return
      this.loginState = user.success
      if (user.success) {
        this.facebookUser = user
        return this.getPageList()
      }
      // After any other error, the token may still be valid.
      if (user.info.code !== tokenEnded) return
      $tmMessage('Authorization expired，please Auth again', 'warning', 5000)
      await this.revokeToken()
    },

    async getPageList() {
      const { serverToken: token, facebookUser } = this
      const pages = await sdk.getPageToken(token, facebookUser.id)
      if (this.serverToken !== token) return
      this.loginState = pages.success
      if (!pages.success) return
      this.pageList = pages.data
      void this.readStatistics()
      for (const page of pages.data) {
        await sdk.subscribeApp(page.access_token, page.id)
        const detail = await sdk.getPageDetail(page.access_token, { pageId: page.id, appid: basicinfo.facebookAppId })
        if (this.serverToken !== token) return
        if (detail.success) await toastOnError(updatePage(recordOf(detail, facebookUser.id)))
      }
    },

    switchPage(index: number) {
      this.defaultPageIndex = index
    },

    changeCurrentPageTo(pageId: string) {
      const index = this.pageList.findIndex(({ id }) => id === pageId)
      if (index >= 0) this.switchPage(index)
    },

    forget() {
      this.serverToken = ''
      this.loginState = false
      this.pageList = []
      this.pageStatics = undefined
    },

    async revokeToken() {
      this.forget()
      await toastOnError(revokeToken())
    },

    /** Reads the stored statistics. */
    async readStatistics() {
      const { serverToken: token, pageList, pageStatics: before } = this
      const stored = await Promise.all(pageList.map(({ id }) => toastOnError(getPageStaticInfo(id))))
      // The statistics may have been counted anew meanwhile.
      if (stored.length && this.serverToken === token && this.pageStatics === before)
        this.pageStatics = stored.flatMap((reply) => reply?.data ?? [])
    },

    /** Counts the statistics of all pages anew; each page shows as soon as it is ready. */
    async countStatistics() {
      const { serverToken: token, pageList } = this
      this.pageStatics = []
      this.syncStatistics = true
      const count = async (page: GraphPage) => {
        const counted = await countPage(sdk, page)
        if (!counted || this.serverToken !== token) return
        this.pageStatics!.push(counted)
        await toastOnError(savePageStatistics(counted))
      }
      await Promise.allSettled(pageList.map(count))
      this.syncStatistics = false
    },

    /** Sends all comments that the pages have ever got to the service. */
    async getHistoryContact() {
      const { serverToken: token, facebookUser } = this
      this.loadingState = true
      const report = (message: string) => (this.loadingMessage = message)
      const mayContinue = () => this.serverToken === token
      try {
        await toastOnError(importHistory(sdk, { token, userId: facebookUser.id, report, mayContinue }))
      } finally {
        report('Complete')
        this.loadingState = false
      }
    },
  },
})

const recordOf = (page: GraphPageDetail, fbUserId: string): FbPageRecord => {
  const { street1, city, country } = page.contact_address ?? {}
  return {
    fbUserId,
    pageId: page.id,
    pageName: page.name,
    pageCotegory: page.category,
    contactAddress: [street1, city, country].filter(Boolean).join(', '),
    connectedIns: page.connected_instagram_account?.id,
    insBusiness: page.instagram_business_account?.id,
    cover: page.cover?.source,
    description: page.about,
    desLink: page.website,
    email: page.emails?.[0],
    followerCount: page.followers_count,
    hasAddApp: false,
    whatsApp: '1',
    link: page.link,
    location: page.location,
    phone: page.phone,
    products: '1',
    unReadMessageCount: 0,
    unReadNotify: 0,
    isVerified: false,
  }
}

const reset = () => useFacebook().$reset()
