import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

const moduleName = 'virtual:english'

/** Joins every `*.en.json` below `src` into one table; two different translations of one text are an error. */
export function englishTable(root: string): Record<string, string> {
  const table: Record<string, string> = {}
  const origin: Record<string, string> = {}
  for (const file of englishFiles(root)) {
    for (const [text, english] of Object.entries<string>(JSON.parse(readFileSync(file, 'utf8')))) {
      if (text in table && table[text] !== english)
        throw new Error(`"${text}" has two translations: "${table[text]}" (${origin[text]}) and "${english}" (${file})`)
      table[text] = english
      origin[text] = file
    }
  }
  return table
}

function englishFiles(root: string) {
  return readdirSync(join(root, 'src'), { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.en.json'))
    .sort()
    .map((file) => join(root, 'src', file))
}

/** Gives the page its English texts as the module `virtual:english`. */
export function texts(root: string): Plugin {
  return {
    name: 'texts',
    resolveId: (id) => (id === moduleName ? '\0' + moduleName : undefined),
    load(id) {
      if (id !== '\0' + moduleName) return
      for (const file of englishFiles(root)) this.addWatchFile(file)
      return `export default JSON.parse(${JSON.stringify(JSON.stringify(englishTable(root)))})`
    },
  }
}
