/*
 * Serves the packaged page under the `app` scheme. `registerPageScheme` declares the scheme before
 * Electron is ready, and `servePages` later answers each request with a file from the application
 * folder, or with 404 after any error.
 */
import { readFile } from 'node:fs/promises'
import { extname, isAbsolute, join, relative, resolve } from 'node:path'
import { app, protocol } from '#electron'
import { endpoints } from './endpoints'
import { log } from './log'

const mediaTypes: Record<string, string> = {
  '.js': 'text/javascript',
  '.html': 'text/html',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.svgz': 'image/svg+xml',
  '.json': 'application/json',
  '.wasm': 'application/wasm',
}

export function registerPageScheme() {
  protocol.registerSchemesAsPrivileged([
    { scheme: 'app', privileges: { standard: true, secure: true, supportFetchAPI: true, codeCache: true } },
  ])
}

/** The file that an address names; nothing outside the folder has one. */
function pageFile(folder: string, address: string) {
  // The leading dot keeps the path relative, as `resolve` would drop the folder before an absolute
  // one: `/index.html` becomes `./index.html`.
  const file = resolve(folder, `.${decodeURI(new URL(address).pathname)}`)
  const inside = relative(folder, file)
  // An empty result is the folder itself, and an absolute one is a file on another Windows drive.
  if (!inside || inside.startsWith('..') || isAbsolute(inside))
    throw new Error(`Outside the application folder: ${file}`)
  return file
}

async function answerPageRequest(folder: string, address: string) {
  try {
    const file = pageFile(folder, address)
    // This one address is answered from `endpoints()`, not from the disk.
    if (file === join(folder, 'static', 'basicinfo.json')) return Response.json(await endpoints())
    const type = mediaTypes[extname(file).toLowerCase()]
    return new Response(await readFile(file), { headers: type ? { 'content-type': type } : {} })
  } catch (error) {
    log.error('Failed to read', address, 'on app protocol', (error as Error).message)
    return new Response(null, { status: 404 })
  }
}

export function servePages() {
  protocol.handle('app', ({ url }) => answerPageRequest(app.getAppPath(), url))
}
