import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { app } from '#electron'

export interface Endpoints {
  /** Address of the service, without a slash at its end. */
  baseurl: string
  /** The address of new releases. Without it, the address in the installer's own settings counts. */
  releaseFeed?: string
  /** The origin from which the browser for WhatsApp is downloaded. */
  chromeDownloads?: string
  /** The address of WhatsApp Web. */
  whatsappWeb?: string
}

/** Refuses downloads of programs without https: others could replace them on their way. */
export function requireHttps(address: string) {
  const { protocol, hostname } = new URL(address)
  if (protocol !== 'https:' && !['127.0.0.1', '[::1]', 'localhost'].includes(hostname))
    throw new Error(`Programs come over https only: ${address}`)
  return address
}

/** Settings that the service offers itself. A browser reads the same ones, so window and browser agree. */
async function servedSettings(service: string): Promise<object> {
  try {
    const reply = await fetch(`${service}/static/basicinfo.json`, { signal: AbortSignal.timeout(3000) })
    return reply.ok ? ((await reply.json()) as object) : {}
  } catch {
    return {}
  }
}

/** The installation's settings, shared with the page. */
export async function endpoints(): Promise<Endpoints> {
  // `Response` skips the byte order mark that some editors write at the start of a file.
  const file = new Response(await readFile(join(app.getAppPath(), 'static', 'basicinfo.json')))
  const settings = (await file.json()) as Endpoints
  const started = process.env.VELMORA_BASEURL
  const baseurl = (started || settings.baseurl || '').replace(/\/$/, '')
  return { ...settings, ...(started && (await servedSettings(baseurl))), baseurl }
}
