import { updateHistoryContact } from './facebook.api'
import type { FbHistoryComment } from './facebook.types'
import type { FacebookSDK } from './graph/FacebookSDK'
import type { GraphAuthor, GraphComment, GraphPage } from './graph/graph.types'

interface Import {
  token: string
  userId: string
  /** Shows the progress. */
  report: (message: string) => void
  mayContinue: () => boolean
}

interface Post {
  id: string
  link: string
}

/**
 * Sends all comments on all posts of all pages to the service, one after the other; posts and comments that can't be
 * read are left out.
 */
export async function importHistory(sdk: FacebookSDK, { token, userId, report, mayContinue }: Import) {
  /** Imports the answers to `comment`, or to the post itself, with all answers below them. */
  async function processComment(page: GraphPage, post: Post, comment?: GraphComment): Promise<void> {
    const node = comment ?? post
    const found = await sdk.loadNodeComments(page.access_token, node.id)
    let answered: { id: string; from?: GraphAuthor } | undefined = comment
    for (const { id, from, message, created_time } of (found.success && found.data) || []) {
      if (!mayContinue()) return
      // The author is hidden.
      if (!from) continue
      const record: FbHistoryComment = {
        pageId: page.id,
        pageName: page.name,
        postId: post.id,
        commentId: id,
        content: message,
        creatTime: created_time,
        isReply: !!comment,
        refId: comment?.id ?? '',
        link: post.link,
        fromUserId: from.id,
        fromUsername: from.name,
        selfComment: from.id === page.id,
      }
      if (record.selfComment) {
        answered ??= await readNode(page, post.id)
        if (!answered?.from) continue
        record.commentToId = answered.id
        record.commentToUserId = answered.from.id
      }
      await updateHistoryContact(record)
      await processComment(page, post, { id, from, message, created_time })
    }
  }

  async function readNode(page: GraphPage, id: string) {
    const node = await sdk.loadNode(page.access_token, id)
    return node.success ? node : undefined
  }

  report('Start fetching contact')
  const pages = await sdk.getPageToken(token, userId)
  for (const page of (pages.success && pages.data) || []) {
    report(`Fetching page "${page.name}"`)
    const posts = await sdk.getPagePosts(page.access_token, page.id)
    for (const [index, { id }] of ((posts.success && posts.data) || []).entries()) {
      if (!mayContinue()) return
      report(`Fetching NO.${index + 1} post from Page "${page.name}" `)
      const link = await sdk.loadPostLink(page.access_token, id)
      await processComment(page, { id, link: (link.success && link.permalink_url) || '' })
    }
  }
}
