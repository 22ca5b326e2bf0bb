import { onScopeDispose, reactive } from 'vue'
import { $http, ipcRendererApi, isDesktop, queryText, storedToken, useRootStore } from '@/foundation'
import type { HostMessages, HotFixInfo } from '@/host/channels'

/** A patch of the installed client, if the service offers one: the host fetches it and starts the client again. */
export function useHotFix() {
  const hotFix = reactive({
    offer: undefined as HotFixInfo | undefined,
    progress: '',
    busy: false,
    apply() {
      hotFix.progress = ''
      ipcRendererApi.on('updateNotify', show)
      ipcRendererApi.send('cancel-close-check')
      ipcRendererApi.send('apply-hotfix', { ...hotFix.offer! }, storedToken())
    },
  })
  if (!isDesktop) return hotFix

  $http.get<HotFixInfo>('hotfix/getHotFixInfo' + queryText({ version: useRootStore().currentAppVersion })).then(
    ({ data }) => (hotFix.offer = data?.enable ? data : undefined),
    () => {},
  )

  function show({ message, finish }: HostMessages['updateNotify'][0]) {
    hotFix.progress = message
    hotFix.busy = !finish
  }
  /** After a failure, its reason stays in sight and the user may try again. */
  function end({ type }: HostMessages['hotfix-notify-event'][0]) {
    if (type !== 'info') hotFix.busy = false
  }
  ipcRendererApi.on('hotfix-notify-event', end)
  onScopeDispose(() => {
    ipcRendererApi.off('hotfix-notify-event', end)
    ipcRendererApi.off('updateNotify', show)
  })
  return hotFix
}
