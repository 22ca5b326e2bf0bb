import dayjs from 'dayjs'
import type { FbPageStatistics } from './facebook.types'
import type { FacebookSDK } from './graph/FacebookSDK'
import type { GraphNode, GraphPage } from './graph/graph.types'

/** How many of these times lie in last week, this week, yesterday and today; midnight belongs to both days. */
export function countTimes(times: string[], now = dayjs()) {
  const today = now.startOf('day')
  const yesterday = today.subtract(1, 'day')
  // On a Sunday, this week is that day alone, and last week the six days before it.
  const thisWeek = today.subtract(Math.max(today.day() - 1, 0), 'day')
  const lastWeek = today.subtract(today.day() + 6, 'day')
  const count = (test: (time: dayjs.Dayjs) => boolean) =>
    times.filter((time) => test(dayjs(time).startOf('second'))).length
  return {
    lastWeek: count((time) => time >= lastWeek && time < thisWeek),
    thisWeek: count((time) => time >= thisWeek),
    yesterday: count((time) => time >= yesterday && time <= today),
    today: count((time) => time >= today),
  }
}

const timeOf = ({ created_time }: GraphNode) => created_time

/** The statistics of a page; undefined if Facebook has refused a part of them. */
export async function countPage(sdk: FacebookSDK, page: GraphPage): Promise<FbPageStatistics | undefined> {
  const { id, name, access_token } = page
  const posts = await sdk.getPagePosts(access_token, id)
  if (!posts.success) return
  const commentTimes: string[] = []
  let mostCommented = { id: '', count: 0 }
  for (const post of posts.data) {
    const comments = await sdk.loadNodeCommentsStream(access_token, post.id)
    if (!comments.success) return
    commentTimes.push(...comments.data.map(timeOf))
    if (comments.data.length >= mostCommented.count) mostCommented = { id: post.id, count: comments.data.length }
  }
  const link = mostCommented.count ? await sdk.loadPostLink(access_token, mostCommented.id) : undefined
  const [postTimes, commentCounts] = [posts.data.map(timeOf), commentTimes].map((times) => countTimes(times))
  return {
    facebookPageId: id,
    pageName: name,
    postCount: posts.data.length,
    lastWeekPost: postTimes.lastWeek,
    thisWeekPost: postTimes.thisWeek,
    postFromYesterday: postTimes.yesterday,
    postsToday: postTimes.today,
    lastWeekComments: commentCounts.lastWeek,
    thisWeekComments: commentCounts.thisWeek,
    commentsFromYesterday: commentCounts.yesterday,
    commentsToday: commentCounts.today,
    mostCommentsCount: mostCommented.count,
    mostCommentsPost: (link?.success && link.permalink_url) || '',
    updateDate: dayjs().format('YYYY-MM-DD HH:mm'),
  }
}
