import type { WebFrameMain } from '#electron'

/** The address of a development server, which serves the page in place of the packaged files. */
export const developmentServer = process.env.VELMORA_DEV_SERVER

export const startPage = developmentServer ?? 'app://./index.html'

export function isOwnPage(address: string) {
  if (!URL.canParse(address)) return false
  const { protocol, host } = new URL(address)
  const own = new URL(startPage)
  return protocol === own.protocol && host === own.host
}

/** Only the top frame shows the client's page: frames inside it show mails and web pages from outside. */
export const isOwnTopPage = (frame: WebFrameMain | null | undefined) =>
  !!frame && frame.parent === null && isOwnPage(frame.url)
