import {
  computed,
  getCurrentInstance,
  inject,
  onMounted,
  onScopeDispose,
  provide,
  watch,
  watchEffect,
  type ComputedRef,
  type InjectionKey,
  type Ref,
} from 'vue'
import { useRootStore, type Tab } from './store'
import type { Query } from './screens'

interface TabContext {
  tab: Tab
  /** The TabScreen component. Its direct child is the screen; all other components in the tab belong to the screen. */
  tabScreen: unknown
  layer: Ref<HTMLElement | null>
}

const contextKey: InjectionKey<TabContext> = Symbol('tab')

/** Called by TabScreen. */
export function provideTab(tab: Tab, layer: Ref<HTMLElement | null>) {
  provide(contextKey, { tab, tabScreen: getCurrentInstance(), layer })
  tab.unsaved = provideGuards()
}

const shownKey: InjectionKey<Ref<boolean>> = Symbol('shown')

/** Called by components that can hide their content, such as a detail's tabs: `inFront` is false there then. */
export const provideShown = (shown: Ref<boolean>) => provide(shownKey, shown)

const guardsKey: InjectionKey<Set<() => boolean>> = Symbol('guards')

/** Called by components that can be closed. Returns a function that tells whether there is unsaved input. */
export function provideGuards() {
  const guards = new Set<() => boolean>()
  provide(guardsKey, guards)
  return () => [...guards].some((unsaved) => unsaved())
}

export interface ScreenTab {
  /** Whether the user sees the calling component: its tab is in front, and so is its panel in the tab. */
  inFront: ComputedRef<boolean>
  /** The element for dialogs and drawers. They lie over the whole window there, but are hidden with the tab. */
  layer: ComputedRef<HTMLElement | 'body'>
  /** Closes the tab, as the screen's work is done. Does nothing in components that aren't the tab's screen. */
  close(): void
  /** Like `close`, but first asks about unsaved input. */
  leave(): Promise<void>
  /** Names the record that the screen shows. The tab's title contains it if another tab has the same title. */
  about(record: () => string | undefined): void
  /**
   * Protects the caller's input while `unsaved()` is true: its tab isn't used for another screen and asks before it
   * closes, Escape doesn't close its dialog, and the tabs of a detail keep it. `useUnsaved` does this for a form.
   */
  guard(unsaved: () => boolean): void
}

/** Asks whether to close the tab if it has unsaved input. */
export async function confirmClose({ unsaved }: Tab): Promise<boolean> {
  if (!unsaved?.()) return true
  const { confirmLeave } = await import('../kit/forms/useUnsaved')
  return confirmLeave(unsaved)
}

/** The tab of the calling component. */
export function useScreenTab(): ScreenTab {
  const context = inject(contextKey, null)
  const isScreen = context && getCurrentInstance()?.parent === context.tabScreen
  const guards = inject(guardsKey, null)
  const shown = inject(shownKey, undefined)
  const close = () => isScreen && useRootStore().closeCurrentTab(context.tab)
  return {
    inFront: computed(() => shown?.value !== false && (!context || useRootStore().frontTab?.key === context.tab.key)),
    layer: computed(() => context?.layer.value ?? 'body'),
    close,
    leave: async () => void (isScreen && (await confirmClose(context.tab)) && close()),
    about(record) {
      if (isScreen) watchEffect(() => (context.tab.record = record()))
    },
    guard(unsaved) {
      guards?.add(unsaved)
      onScopeDispose(() => guards?.delete(unsaved))
    },
  }
}

/** The query of the tab; empty in components that aren't the tab's screen, such as a detail beside a list. */
export function useTabQuery<Q extends object = Query>(): ComputedRef<Partial<Q>> {
  const context = inject(contextKey, null)
  const isScreen = context && getCurrentInstance()?.parent === context.tabScreen
  return computed(() => (isScreen ? context.tab.query : {}) as Partial<Q>)
}

/** The id of the record that a detail shows: the prop `id` beside a list, else the `id` in its tab's query. */
export function useRecordId(props: { id?: number }): ComputedRef<number> {
  const query = useTabQuery<{ id: number | string }>()
  return computed(() => Number(props.id ?? query.value.id) || 0)
}

/** Calls `handle` when the screen is shown: first after it was built, then each time the user returns to its tab. */
export function onShown(handle: () => void) {
  const { inFront } = useScreenTab()
  onMounted(() => inFront.value && handle())
  watch(inFront, (shown) => shown && handle(), { flush: 'post' })
}
