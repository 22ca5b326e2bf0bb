/*
 * Describes the mail area: its screens, whose code is loaded by dynamic import when load is
 * called, and the clearing of the mailbox store when the user changes or logs out.
 */
import type { Area } from '@/foundation/app/area'
import './bus'
import { useMailboxes } from './useMailboxes'

/**
 * The store is looked up when the event comes, not while this module loads.
 */
const forget = () => useMailboxes().$reset()

export const mail: Area = {
  screens: [
    { route: 'email', title: '邮箱', load: () => import('./mailbox/MailboxScreen.vue') },
    {
      route: 'writeemail',
      title: '写邮件',
      singleTab: true,
      load: () => import('./compose/ComposeScreen.vue'),
    },
    { route: 'emaildetail', title: '邮件详情', load: () => import('./reading/MailScreen.vue') },
    { route: 'emailsignset', title: '邮件签名', load: () => import('./signatures/SignatureList.vue') },
    { route: 'delaysendmail', title: '延时邮件', load: () => import('./delayed/DelayedList.vue') },
    { route: 'bigfilelist', title: '超大附件', load: () => import('./bigfiles/BigFileList.vue') },
  ],
  userChanged: forget,
  loggedOut: forget,
}
