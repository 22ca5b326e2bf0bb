import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

const moduleName = 'virtual:english'

/** The files with English texts below a folder. */
export const englishFiles = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.en.json'))
    .sort()
    .map((file) => join(folder, file))

/** Joins every `*.en.json` below a folder into one table. */
export const englishTable = (folder: string): Record<string, string> =>
  Object.assign({}, ...englishFiles(folder).map((file) => JSON.parse(readFileSync(file, 'utf8'))))

/** Gives the page its English texts as the module `virtual:english`. */
export function texts(root: string): Plugin {
  const folder = join(root, 'src')
  return {
    name: 'texts',
    resolveId: (id) => (id === moduleName ? '\0' + moduleName : undefined),
    load(id) {
      if (id !== '\0' + moduleName) return
      for (const file of englishFiles(folder)) this.addWatchFile(file)
      return `export default JSON.parse(${JSON.stringify(JSON.stringify(englishTable(folder)))})`
    },
  }
}
