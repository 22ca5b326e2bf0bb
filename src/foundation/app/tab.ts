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

interface Place {
  tab: Tab
  /** The component that holds the tab's screen: only its direct child is the screen itself. */
  holder: unknown
  layer: Ref<HTMLElement | null>
}

const placeKey: InjectionKey<Place> = Symbol('tab')

/** Called by the piece of the main frame that holds a tab's screen. */
export function provideTab(tab: Tab, layer: Ref<HTMLElement | null>) {
  provide(placeKey, { tab, holder: getCurrentInstance(), layer })
  tab.unsaved = provideGuards()
}

const shownKey: InjectionKey<Ref<boolean>> = Symbol('shown')

/** Called by what can be put away within a tab without being thrown away: its content isn't `inFront` then. */
export const provideShown = (shown: Ref<boolean>) => provide(shownKey, shown)

const guardsKey: InjectionKey<Set<() => boolean>> = Symbol('guards')

/** Called by whatever can be thrown away with all that stands in it: tells whether anything there has unsaved input. */
export function provideGuards() {
  const guards = new Set<() => boolean>()
  provide(guardsKey, guards)
  return () => [...guards].some((unsaved) => unsaved())
}

export interface ScreenTab {
  /** Whether the user sees the tab that this component stands in, and the panel there. */
  inFront: ComputedRef<boolean>
  /** Where dialogs and drawers belong: what is drawn here lies over the window, and comes and goes with the tab. */
  layer: ComputedRef<HTMLElement | 'body'>
  /** Ends the work of this screen: closes its tab. A screen embedded in another one closes nothing. */
  close(): void
  /** As `close`, for a user who hasn't finished: asks before unsaved input is lost. */
  leave(): Promise<void>
  /** Names the record of this screen, by which the user tells its tab from others with the same title. */
  about(record: () => string | undefined): void
  /**
   * While `unsaved()` holds, nothing throws the caller away: its tab gives way to no other screen and asks before it
   * closes, Escape doesn't close its dialog, the tabs of a detail keep it. `useUnsaved` does this for a form.
   */
  guard(unsaved: () => boolean): void
}

/** Asks, if closing the tab would lose something. */
export async function confirmClose({ unsaved }: Tab): Promise<boolean> {
  if (!unsaved?.()) return true
  const { confirmLeave } = await import('../kit/forms/useUnsaved')
  return confirmLeave(unsaved)
}

/** The tab that the calling component stands in. */
export function useScreenTab(): ScreenTab {
  const place = inject(placeKey, null)
  const own = place && getCurrentInstance()?.parent === place.holder
  const guards = inject(guardsKey, null)
  const shown = inject(shownKey, undefined)
  const close = () => own && useRootStore().closeCurrentTab(place.tab)
  return {
    inFront: computed(() => shown?.value !== false && (!place || useRootStore().frontTab?.key === place.tab.key)),
    layer: computed(() => place?.layer.value ?? 'body'),
    close,
    leave: async () => void (own && (await confirmClose(place.tab)) && close()),
    about(record) {
      if (own) watchEffect(() => (place.tab.record = record()))
    },
    guard(unsaved) {
      guards?.add(unsaved)
      onScopeDispose(() => guards?.delete(unsaved))
    },
  }
}

/** The query of the tab whose screen the caller is; empty for a screen embedded in another one. */
export function useTabQuery<Q extends object = Query>(): ComputedRef<Partial<Q>> {
  const place = inject(placeKey, null)
  const own = place && getCurrentInstance()?.parent === place.holder
  return computed(() => (own ? place.tab.query : {}) as Partial<Q>)
}

/** The id of the record that a detail shows: its own `id` beside a list, else the one that its tab was opened for. */
export function useRecordId(props: { id?: number }): ComputedRef<number> {
  const asked = useTabQuery<{ id: number | string }>()
  return computed(() => Number(props.id ?? asked.value.id) || 0)
}

/** Runs when the screen is shown: at first, and whenever its tab comes forward again. */
export function onShown(handle: () => void) {
  const { inFront } = useScreenTab()
  onMounted(() => inFront.value && handle())
  watch(inFront, (shown) => shown && handle(), { flush: 'post' })
}
