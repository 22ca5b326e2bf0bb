import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { app } from '#electron'

export interface Endpoints {
  /** Address of the service, without a slash at its end. */
  baseurl: string
  /** Where releases are published; without it the packaged setting counts. */
  releaseFeed?: string
  /** Origin of the storage that serves the browser runtime. */
  chromeDownloads?: string
  /** The page that WhatsApp logins drive. */
  whatsappWeb?: string
}

/** What is run here, and its checksum, may not come over a line on which others can write. */
export function demandSafeLine(address: string) {
  const { protocol, hostname } = new URL(address)
  if (protocol !== 'https:' && !['127.0.0.1', '[::1]', 'localhost'].includes(hostname))
    throw new Error(`Programs come over https only: ${address}`)
  return address
}

/** What the service that the client was started with says of the outside ones; window and browser then agree. */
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
  // Editors may put a mark before the text, which only a reply's reader passes over.
  const file = new Response(await readFile(join(app.getAppPath(), 'static', 'basicinfo.json')))
  const settings = (await file.json()) as Endpoints
  const started = process.env.VELMORA_BASEURL
  const baseurl = (started || settings.baseurl || '').replace(/\/$/, '')
  return { ...settings, ...(started && (await servedSettings(baseurl))), baseurl }
}
