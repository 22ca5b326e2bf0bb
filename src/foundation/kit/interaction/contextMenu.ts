import { h, render, type Component, type ObjectDirective } from 'vue'
import ContextMenu from './ContextMenu.vue'

// eslint-disable-next-line @typescript-eslint/no-explicit-any
type Params = any

export interface MenuItem {
  label?: string
  /** Markup shown in place of the label; it is cleaned. */
  html?: string
  /** The name of an icon of the client's own set, or an icon component. */
  icon?: string | Component
  /** A short text at the right. */
  tips?: string
  /** A separator: the item itself, or below it when it has a label. */
  line?: boolean
  disabled?: boolean | ((params: Params) => boolean)
  hidden?: boolean | ((params: Params) => boolean)
  children?: MenuItem[]
  fn?: (params: Params, pointed: Element, bound: HTMLElement, event: MouseEvent) => unknown
}

export interface MenuOptions {
  menuList: MenuItem[]
  /** The record of the element; all functions of the menu get it. */
  params?: Params
  /** True: the system's own menu opens instead. */
  disabled?: (params: Params) => boolean
  /** Called just before the menu opens; the options that it returns replace these. */
  beforeShow?: (params: Params) => Partial<MenuOptions> | void
  hasIcon?: boolean
  hasSubMenu?: boolean
  /** Called when the menu closes, before the function of the chosen item. */
  closed?: () => void
}

let container: HTMLElement | undefined

export function closeContextMenu() {
  if (container) render(null, container)
}

function resolve(items: MenuItem[], params: Params): MenuItem[] {
  const holds = (flag: MenuItem['disabled']) => (typeof flag === 'function' ? flag(params) : Boolean(flag))
  return items
    .filter((item) => !holds(item.hidden))
    .map((item) => ({
      ...item,
      disabled: holds(item.disabled),
      children: item.children?.length ? resolve(item.children, params) : undefined,
    }))
}

/** Opens a menu at the pointer, or at `place` for events from within an iframe. */
export function openContextMenu(
  event: MouseEvent,
  bound: HTMLElement,
  given: MenuOptions,
  place = { x: event.clientX, y: event.clientY },
) {
  if (given.disabled?.(given.params)) return
  const options = { ...given, ...given.beforeShow?.(given.params) }
  event.preventDefault()
  event.stopPropagation()
  closeContextMenu()
  const items = resolve(options.menuList ?? [], options.params)
  if (!items.length) return
  container ??= document.body.appendChild(document.createElement('div'))
  const pointed = event.target as Element
  const choose = (item: MenuItem, click: MouseEvent) => {
    closeContextMenu()
    item.fn?.(options.params, pointed, bound, click)
  }
  const { hasIcon, closed } = options
  const hooks = { onChoose: choose, onClose: closeContextMenu, onVnodeBeforeUnmount: closed }
  render(h(ContextMenu, { items, ...place, hasIcon, ...hooks }), container)
}

const current = new WeakMap<HTMLElement, MenuOptions>()

/** Opens a menu by a right click or the keyboard's menu key. */
export const vContextmeun: ObjectDirective<HTMLElement, MenuOptions> = {
  mounted(element, { value }) {
    current.set(element, value)
    element.addEventListener('contextmenu', (event) => openContextMenu(event, element, current.get(element)!))
  },
  updated: (element, { value }) => void current.set(element, value),
}
