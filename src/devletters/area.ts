/*
 * Registers four screens by route, with each component behind a dynamic import that runs when
 * `load` is called and not before.
 */
import type { Area } from '@/foundation/app/area'

export const devletters: Area = {
  screens: [
    { route: 'developmentlettersupper', title: '开发信', load: () => import('./workspace/LetterWorkspace.vue') },
    { route: 'Scrivel', title: 'Scrivel', singleTab: true, load: () => import('./ai/Scrivel.vue') },
    { route: 'devemaildata', title: '开发信数据', load: () => import('./report/SendCounts.vue') },
    { route: 'test', title: '群发邮件', load: () => import('./ai/GeneratorScreen.vue') },
  ],
}
