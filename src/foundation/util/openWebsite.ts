/*
 * Trims a typed address, checks that it parses as a URL, and hands it to the desktop shell or a
 * new browser tab; otherwise it shows a warning.
 */
import { electronApi, isDesktop } from '../app/bridge'
import { $mMessage } from './toast'

/** Opens a web address in the user's browser. */
export function openWebsite(typed?: string | null): void {
  const address = typed?.trim()
  if (!address) return
  console.info('使用浏览器打开网址', address)
  // The slashes matter: "httpd.example.com" has no scheme yet.
  const complete = /^https?:\/\//i.test(address)
  if (!URL.canParse(complete ? address : `http://${address}`)) return $mMessage('网址无效', 'warning')
  if (isDesktop) void electronApi.async.shell.openExternal(complete ? address : `http://${address}`)
  else window.open(complete ? address : `//${address}`, '_blank', 'noopener')
}
