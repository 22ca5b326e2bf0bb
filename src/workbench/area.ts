/*
 * Describes the workbench as one `Area` object: its screens, its parts of the frame, the target of
 * a notice and a reaction to a change of user. The Vue files are behind import functions, so that
 * importing the area doesn't itself load them.
 */
import type { Area } from '@/foundation/app/area'
import { noticeTarget } from './messages/noticeTarget'
import { lastParticipants } from './schedule/lastParticipants'

export const workbench: Area = {
  screens: [
    { route: 'home', title: '工作台', load: () => import('./home/HomeScreen.vue') },
    { route: 'messagecenter2', title: '消息中心', load: () => import('./messages/MessageHistory.vue') },
    { route: 'notice', title: '通知公告', load: () => import('./notices/NoticeBoard.vue'), singleTab: 'menu' },
    { route: 'schedule', title: '日程', load: () => import('./schedule/ScheduleScreen.vue') },
    { route: 'remindplan', title: '提醒计划', load: () => import('./plans/PlanList.vue') },
  ],
  frame: {
    messages: () => import('./messages/MessagePopover.vue'),
    guide: () => import('./guide/GuideEntry.vue'),
    assistant: () => import('./assistant/HelpAssistant.vue'),
  },
  noticeTarget,
  // Empties the shared list, so that one user's participants don't pass to the next.
  userChanged: () => void (lastParticipants.value = []),
}
