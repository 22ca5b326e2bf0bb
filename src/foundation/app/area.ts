import type { Component } from 'vue'
import type { TabEntry } from './store'

type Load = () => Promise<{ default: Component }>

/** A screen that the main frame can show, by the name of its route. */
export interface Screen {
  route: string
  /** The Chinese source text of its name. */
  title: string
  /** Address below `/mnav/`; the route's name where it isn't given. */
  path?: string
  load: Load
  /** False: the screen starts afresh whenever its tab is shown. */
  keep?: false
  /** At most one tab: while it is open, a request for another is refused with this text. */
  openOnce?: string
  /** At most one tab, which turns to each new request; with "menu" also where the menu's own tab shows the screen. */
  singleTab?: true | 'menu'
}

/** What an area hands to the client's start (its `area.ts`). */
export interface Area {
  screens: Screen[]
  /** Pieces that the main frame draws, each in its place. */
  frame?: Partial<Record<FramePlace, Load>>
  /** Somebody else than before has logged in: whatever belonged to the former user goes. */
  userChanged?(): void
  loggedOut?(): void
  /** The desktop host is about to end. */
  quitting?(): void
  /** The screen that a pushed notice is about; nothing for notices that lead nowhere. */
  noticeTarget?(notice: NoticeRecord): TabEntry | undefined
}

/** An entry of the message centre, as the service also pushes it. */
export interface NoticeRecord {
  id?: number
  title: string
  keyword?: string
  /** `messageCodes` */
  sourceType: number
  sourceid?: number | string
}

/**
 * Where the main frame draws a piece, and what it gives to it:
 * `messages` inside the message popover, with `v-model:msgsum` (unseen messages), whether it is `open`, and the event `closeDialog`;
 * `guide` in the top bar, with the groups as `popper` and the event `open` ({ group, item }, both from `popper`);
 * `assistant` floating over the screens; `background` draws nothing.
 */
export type FramePlace = 'messages' | 'guide' | 'assistant' | 'background'
