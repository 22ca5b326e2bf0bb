/*
 * Turns named operations on pages, posts, comments and conversations into Graph API paths and
 * parameters. Each goes through `ask` or `publish`, which differ only in what they do when the
 * answer to a write is lost, and from there through `request` to the `GraphClient`. The client and
 * its sender are set by `initClientWithOptions` and shared by all requests, while tokens are
 * passed in with each call, because user and pages have different ones.
 */
import { GraphClient, type GraphHttp, type GraphOptions, type GraphResult } from './GraphClient'
import type {
  GraphAuthor,
  GraphComment,
  GraphList,
  GraphMessage,
  GraphNode,
  GraphPage,
  GraphPageDetail,
  GraphUser,
} from './graph.types'

/**
 * One text with commas, as the client warns about lists. The pieces are joined directly, so each
 * but the last must end with a comma.
 */
const detailFields =
  'about,birthday,bio,business,category,connected_instagram_account,company_overview,cover,description,emails,' +
  'fan_count,features,followers_count,general_info,general_manager,genre,hometown,id,hours,link,location,name,' +
  'username,website,instagram_business_account,phone,contact_address'

/**
 * The client's requests to Facebook. A "node" is a post or a comment. A failed request is answered with `success: false`;
 * only a post, comment or message whose answer got lost rejects, because it may have been published.
 */
export class FacebookSDK {
  /**
   * Undefined until `initClientWithOptions` has run; a request before that rejects.
   */
  fb?: GraphClient
  private http?: GraphHttp

  /** Must be called first; returns the object that sends the requests. */
  initClientWithOptions(options: Partial<GraphOptions>) {
    this.fb = new GraphClient(options)
    // The caller can set `onFailure` on this object, and `ask` reports to the same one. A second
    // call replaces it, and a handler set on the former object hears nothing more.
    return (this.http = this.fb.createHttpClient())
  }

  private request<T>(method: 'get' | 'post' | 'delete', path: string, params: object) {
    // With `resolve` as its callback, `api` hands over failures as ordinary results, so the
    // promise rejects only if `api` itself throws.
    return new Promise<GraphResult<T>>((resolve) => this.fb!.api(path, method, params, resolve))
  }

  /** For requests that do no harm if they are sent twice. */
  private async ask<T = object>(method: 'get' | 'post' | 'delete', path: string, params: object = {}) {
    const result = await this.request<T>(method, path, params)
    // `GraphHttp` has reported all failures but lost writes. Here these can be repeated as well,
    // so the report is made up for; no failure is reported twice.
    if (!result.success && result.info.lost) this.http!.onFailure?.(result.info)
    return result
  }

  /** For texts that people would read twice. */
  private async publish<T = object>(path: string, params: object) {
    const result = await this.request<T>('post', path, params)
    // Throws the `LostRequest` itself, not the `GraphError` around it, and doesn't call
    // `onFailure`. Callers have to catch it and must not simply send the text again.
    if (!result.success && result.info.lost) throw result.info.lost
    return result
  }

  getUserInfo(access_token: string) {
    return this.ask<GraphUser>('get', 'me/', { metadata: 1, access_token })
  }

  /** The user's pages. */
  getPageToken(access_token: string, userId: string) {
    return this.ask<GraphList<GraphPage>>('get', `${userId}/accounts`, { access_token })
  }

  getPageDetail(access_token: string, { pageId, appid }: { pageId: string; appid: string }) {
    return this.ask<GraphPageDetail>('get', pageId, { appid, access_token, fields: detailFields })
  }

  /** Has Facebook tell the service of the page's comments. */
  subscribeApp(access_token: string, pageId: string) {
    return this.ask('post', `${pageId}/subscribed_apps`, { subscribed_fields: 'feed', access_token })
  }

  getPagePosts(access_token: string, pageId: string) {
    return this.ask<GraphList<GraphNode>>('get', `${pageId}/posts`, { access_token })
  }

  loadPostLink(access_token: string, postId: string) {
    // A path may bring its own query: the client splits it off and adds the token to it.
    return this.ask<{ permalink_url: string }>('get', `${postId}/?fields=permalink_url`, { access_token })
  }

  publishPost(access_token: string, pageId: string, message: string) {
    return this.publish(`${pageId}/feed`, { message, access_token })
  }

  updatePost(access_token: string, postId: string, message: string) {
    // Unlike a new post, an edit can be repeated: the second one sets the same text again.
    return this.ask('post', postId, { message, access_token })
  }

  private comments(access_token: string, nodeId: string, filter: 'toplevel' | 'stream') {
    const params = { metadata: 1, summary: 1, filter, access_token }
    return this.ask<GraphList<GraphComment>>('get', `${nodeId}/comments`, params)
  }

  /** The direct answers to the node. */
  loadNodeComments(token: string, nodeId: string) {
    return this.comments(token, nodeId, 'toplevel')
  }

  /** All comments below the node. */
  loadNodeCommentsStream(token: string, nodeId: string) {
    return this.comments(token, nodeId, 'stream')
  }

  loadNode(access_token: string, nodeId: string) {
    return this.ask<{ id: string; from?: GraphAuthor }>('get', nodeId, { access_token })
  }

  commentNode(access_token: string, nodeId: string, message: string) {
    // If this rejects, the comment may be on the page already.
    return this.publish<{ id: string }>(`${nodeId}/comments`, { message, access_token })
  }

  commentPost(token: string, postId: string, message: string) {
    return this.commentNode(token, postId, message)
  }

  thumbUpNode(access_token: string, nodeId: string) {
    // A second like changes nothing, so a lost answer counts as an ordinary failure.
    return this.ask('post', `${nodeId}/likes`, { access_token })
  }

  deleteNode(access_token: string, nodeId: string) {
    return this.ask('delete', nodeId, { access_token })
  }

  deleteCommentItem(token: string, commentId: string) {
    return this.deleteNode(token, commentId)
  }

  getConversationList(pageId: string, userId: string, token: string) {
    // The token stands in the path, not in the parameters. An `accessToken` set in the client
    // would therefore replace it, so the client must have none here; the same holds for the two
    // message requests below.
    const query = `platform=MESSENGER&user_id=${userId}&access_token=${token}`
    return this.ask<GraphList<{ id: string }>>('get', `${pageId}/conversations?${query}`)
  }

  getConversationMessages(conversationId: string, token: string) {
    const path = `${conversationId}?fields=messages&access_token=${token}`
    return this.ask<{ messages?: GraphList<GraphNode> }>('get', path)
  }

  getConversationMessageItem(messageId: string, token: string) {
    const path = `${messageId}?fields=id,created_time,from,to,message&access_token=${token}`
    return this.ask<GraphMessage>('get', path)
  }

  getUrl<Item = GraphNode>(path: string) {
    // Takes a path below the API's host, with its query if it has one, but not a full address, as
    // the client puts host and version before it.
    return this.ask<GraphList<Item>>('get', path)
  }

  postDataToUrl(path: string, content: object) {
    // The content travels in the body, except for an `access_token`, which the client moves to the
    // query.
    return this.publish<{ message_id?: string }>(path, content)
  }

  publicProfile(access_token: string, userId: string) {
    // The token is given twice but sent once, because the parameter replaces the one in the path.
    return this.ask<GraphAuthor>('get', `${userId}?access_token=${access_token}`, { access_token })
  }

  checkTokenValid(token: string) {
    // The token is inspected with itself as authorisation.
    return this.ask('get', 'debug_token', { input_token: token, access_token: token })
  }

  checkAccessToken(params: object) {
    return this.ask('get', 'oauth/access_token', params)
  }

  getUserPage(access_token: string) {
    return this.ask('get', 'me/ids_for_pages', { access_token })
  }

  getUserPicture(access_token: string, id: string) {
    return this.ask('get', `${id}/picture`, { access_token })
  }
}
