import { $http, queryText } from '@/foundation'
import type {
  FbCommentItem,
  FbContactRow,
  FbHistoryComment,
  FbPageRecord,
  FbPageStatistics,
  FbServerUser,
} from './facebook.types'

/** The token of the Facebook user whom the logged-in user has authorised. */
export const getPreservedToken = () => $http.get<string | null>('facebook/getPreservedToken')
export const revokeToken = () => $http.do('facebook/revokeToken')

export const getPresentContactList = (page: number) =>
  $http.get<{ list: FbContactRow[]; count: number }>(`facebook/getPresentContactList?page=${page}`)

/** A person's comments on a page and the page's answers, newest first. */
export const getConversationMessage = ({ id, fbUserId, fromPage }: FbContactRow, page: number) =>
  $http.get<FbCommentItem[] | null>(
    'facebook/getConversationMessage' + queryText({ ownerId: id, fbUserId, pageId: fromPage, page }),
  )
export const getUserInfo = (fbUser: string) => $http.get<FbServerUser>('facebook/getUserInfo' + queryText({ fbUser }))

const comment = (commentId: string) => queryText({ commentId })
export const getCommentById = (id: string) => $http.get<FbCommentItem | null>('facebook/getCommentById' + comment(id))
/** Puts the user in charge of the comment's author. */
export const collectComment = (id: string) => $http.do('facebook/collectComment' + comment(id))
export const thumbUpComment = (id: string) => $http.do('facebook/thumbUpComment' + comment(id))
/** Tells the service that the page has answered the comment. */
export const commentComment = (id: string) => $http.do('facebook/commentComment' + comment(id))
export const deleteComment = (id: string) => $http.delete('facebook/deleteComment' + comment(id))
export const updateHistoryContact = (found: FbHistoryComment) => $http.post('facebook/updateHistoryComment', found)

export const updatePage = (page: FbPageRecord) => $http.post('facebook/updatePage', page)
export const getPageStaticInfo = (facebookId: string) =>
  $http.get<FbPageStatistics | null>('facebook/getPageStaticInfo' + queryText({ facebookId }))
export const savePageStatistics = (counted: FbPageStatistics) => $http.post('facebook/saveFacebookPageStatic', counted)
