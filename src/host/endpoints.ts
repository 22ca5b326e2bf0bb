import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { app } from '#electron'

export interface Endpoints {
  /** Origin of the service. */
  baseurl: string
  /** Where releases are published; without it the packaged setting counts. */
  releaseFeed?: string
  /** Origin of the storage that serves the browser runtime. */
  chromeDownloads?: string
}

/** The installation's settings, shared with the page. */
export async function endpoints(): Promise<Endpoints> {
  const settings = JSON.parse(await readFile(join(app.getAppPath(), 'static', 'basicinfo.json'), 'utf8')) as Endpoints
  return { ...settings, baseurl: process.env.VELMORA_BASEURL || settings.baseurl }
}
