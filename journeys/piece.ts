import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Page, Route } from '@playwright/test'
import { build, type Rollup } from 'vite'

export const client = 'http://client.test/'

/** Builds one part of the client as a script that brings its styles along, to test it on an otherwise empty page. */
export async function buildPiece(file: string) {
  const root = fileURLToPath(new URL('..', import.meta.url))
  const lib = { entry: fileURLToPath(new URL(file, import.meta.url)), formats: ['iife' as const], name: 'piece' }
  const define = { 'process.env.NODE_ENV': '"production"' }
  const built = (await build({
    root,
    define,
    logLevel: 'error',
    build: { write: false, lib, rolldownOptions: { output: { codeSplitting: false } } },
  })) as Rollup.RollupOutput[]
  const [script, ...files] = built[0].output
  const styles = files.find(({ fileName }) => fileName.endsWith('.css')) as Rollup.OutputAsset | undefined
  const textContent = JSON.stringify(styles?.source ?? '')
  return `document.head.append(Object.assign(document.createElement('style'), { textContent: ${textContent} }));${script.code}`
}

/** The client's rules for scripts and pictures, for the head of a test page. */
export const [clientRules] = /<meta\s+http-equiv="Content-Security-Policy"[^>]*>/.exec(
  readFileSync('index.html', 'utf8'),
)!

/** Opens a page with this markup and script. `answer` gets all other requests. */
export async function openPiece(page: Page, markup: string, code: string, answer: (route: Route) => unknown) {
  const body = `<!doctype html><meta charset="utf-8">${markup}<script src="piece.js"></script>`
  const own: Record<string, Parameters<Route['fulfill']>[0]> = {
    [client]: { contentType: 'text/html', body },
    [client + 'piece.js']: { contentType: 'text/javascript; charset=utf-8', body: code },
  }
  await page.route('**/*', (route) => {
    const found = own[route.request().url()]
    return found ? route.fulfill(found) : answer(route)
  })
  await page.goto(client)
}
