/*
 * Lists the settings screens by route and title for the app. Each component sits behind a dynamic
 * import, so its code is requested only when load is called.
 */
import type { Area } from '@/foundation/app/area'

export const settings: Area = {
  screens: [
    { route: 'setting', title: '系统设置', load: () => import('./tree/SettingsTree.vue') },
    { route: 'userinfoset', title: '个人设置', load: () => import('./profile/ProfileScreen.vue') },
    { route: 'customerserver', title: '服务中心', keep: false, load: () => import('./service/ServiceScreen.vue') },
    { route: 'tool', title: '外贸工具箱', load: () => import('./tools/ToolsScreen.vue') },
    { route: 'hscode', title: 'HS编码查询', load: () => import('./tools/HsCodes.vue') },
  ],
}
