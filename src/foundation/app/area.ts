import type { Component } from 'vue'
import type { TabEntry } from './store'

type Load = () => Promise<{ default: Component }>

/** A screen of the main frame. Other screens and the menu open it by its `route`. */
export interface Screen {
  route: string
  /** The screen's name, in Chinese. */
  title: string
  /** The address below `/mnav/`, if it isn't the same as `route`. */
  path?: string
  load: Load
  /** False: the screen is built again each time its tab is shown. */
  keep?: false
  /** Allows only one tab of this screen. A second one isn't opened; the user sees this message instead. */
  openOnce?: string
  /** Allows only one tab: opening the screen again shows the new record there. "menu": also in the menu's tab. */
  singleTab?: true | 'menu'
}

/** The screens of an area and its handlers of events; each area exports this from its `area.ts`. */
export interface Area {
  screens: Screen[]
  /** Components that the main frame shows, by their place. */
  frame?: Partial<Record<FramePlace, Load>>
  /** Another user has logged in: removes the data of the former one. */
  userChanged?(): void
  loggedOut?(): void
  /** The desktop client is being closed. */
  quitting?(): void
  /** The screen that a click on the notice opens; undefined if there is none in this area. */
  noticeTarget?(notice: NoticeRecord): TabEntry | undefined
}

/** A message of the message centre. The service also pushes it when it is new. */
export interface NoticeRecord {
  id?: number
  title: string
  keyword?: string
  /** `messageCodes` */
  sourceType: number
  sourceid?: number | string
}

/**
 * Places of the main frame for components of areas, with what they get: `messages` in the message popover, with
 * `v-model:msgsum` (the number of unseen messages), `open` and the event `closeDialog`; `guide` in the top bar, with
 * the groups of the `menu` and the event `open` for a menu entry; `assistant` over the screens; `background` for
 * components without a template.
 */
export type FramePlace = 'messages' | 'guide' | 'assistant' | 'background'
