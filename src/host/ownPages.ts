import type { WebFrameMain } from '#electron'

/** A development server may take the place of the packaged page. */
export const developmentServer = process.env.VELMORA_DEV_SERVER

export const startPage = developmentServer ?? 'app://./index.html'

export function isOwnPage(address: string) {
  if (!URL.canParse(address)) return false
  const { protocol, host } = new URL(address)
  const own = new URL(startPage)
  return protocol === own.protocol && host === own.host
}

/** Frames inside the page show mail and web content from strangers. */
export const isOwnTopPage = (frame: WebFrameMain | null | undefined) =>
  !!frame && frame.parent === null && isOwnPage(frame.url)
