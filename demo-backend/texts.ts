import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
let english: Record<string, string> | undefined

function table() {
  const files = ['src', 'demo-backend'].flatMap((folder) =>
    readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' })
      .filter((file) => file.endsWith('.en.json'))
      .map((file) => join(root, folder, file)),
  )
  return Object.assign({}, ...files.map((file) => JSON.parse(readFileSync(file, 'utf8'))))
}

/** The text in the language of a request; each "{}" takes the next value. */
export function textIn(language: 'zh' | 'en', text: string, ...values: unknown[]): string {
  const message = language === 'en' ? ((english ??= table())[text] ?? text) : text
  let next = 0
  return message.replace(/\{\}/g, (hole: string) => (next < values.length ? String(values[next++]) : hole))
}
