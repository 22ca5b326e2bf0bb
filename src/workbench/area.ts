import type { Area } from '@/foundation/app/area'
import { noticeTarget } from './messages/noticeTarget'

export const workbench: Area = {
  screens: [
    { route: 'home', title: '工作台', load: () => import('./home/HomeScreen.vue') },
    { route: 'messagecenter2', title: '消息中心', load: () => import('./messages/MessageHistory.vue') },
    { route: 'notice', title: '通知公告', singleTab: 'menu' },
    { route: 'schedule', title: '日程' },
    { route: 'remindplan', title: '提醒计划' },
  ],
  frame: { messages: () => import('./messages/MessagePopover.vue') },
  noticeTarget,
}
