import { electronApi, isDesktop } from '../app/bridge'
import { basicinfo } from '../app/config'

/** Opens a web or mail address in the system's browser. Ignores all other addresses, such as "file:". */
export function openWithBowser(address: string) {
  const { protocol, href } = new URL(address, basicinfo.baseurl)
  if (!['http:', 'https:', 'mailto:'].includes(protocol)) return
  const target = address.toLowerCase().startsWith(protocol) ? address : href
  if (isDesktop) void electronApi.async.shell.openExternal(target)
  else window.open(target, '_blank', 'noopener')
}
