import { updateHistoryContact } from './facebook.api'
import type { FbHistoryComment } from './facebook.types'
import type { FacebookSDK } from './graph/FacebookSDK'
import type { GraphAuthor, GraphComment, GraphPage } from './graph/graph.types'

interface Walk {
  token: string
  userId: string
  /** Says how far it has come. */
  tell: (message: string) => void
  goesOn: () => boolean
}

interface Post {
  id: string
  link: string
}

/** Goes through all comments of all posts of all pages, one after the other; what can't be read is passed over. */
export async function walkHistory(sdk: FacebookSDK, { token, userId, tell, goesOn }: Walk) {
  /** What answers `comment`, or the post itself, and what answers that. */
  async function processComment(page: GraphPage, post: Post, comment?: GraphComment): Promise<void> {
    const node = comment ?? post
    const found = await sdk.loadNodeComments(page.access_token, node.id)
    let answered: { id: string; from?: GraphAuthor } | undefined = comment
    for (const { id, from, message, created_time } of (found.success && found.data) || []) {
      if (!goesOn()) return
      // Its author is hidden.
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

  tell('Start fetching contact')
  const pages = await sdk.getPageToken(token, userId)
  for (const page of (pages.success && pages.data) || []) {
    tell(`Fetching page "${page.name}"`)
    const posts = await sdk.getPagePosts(page.access_token, page.id)
    for (const [index, { id }] of ((posts.success && posts.data) || []).entries()) {
      if (!goesOn()) return
      tell(`Fetching NO.${index + 1} post from Page "${page.name}" `)
      const link = await sdk.loadPostLink(page.access_token, id)
      await processComment(page, { id, link: (link.success && link.permalink_url) || '' })
    }
  }
}
