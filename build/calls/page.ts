/*
 * Sets up a TypeScript program with the page's files that contain requests. `openPage` selects
 * them by their text, lets `scriptOf` turn each component into plain TypeScript, and hands the
 * results to the compiler from memory. The host's functions have to be replaced before the program
 * is created, since it reads the files at once. The helpers at the end follow names to their
 * declarations with the checker of such a program.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import ts from 'typescript'

/**
 * Ends in a slash, so paths are simply appended. The compiler writes paths with forward slashes,
 * and the keys of `scripts` must match them.
 */
const root = fileURLToPath(new URL('../..', import.meta.url)).replaceAll('\\', '/')

/** A component's code, followed by the requests that its template makes through components of the kit. */
function scriptOf(component: string) {
  // A component without a script counts as one with an empty script.
  const [, script = ''] = /<script.*?>([^]*?)<\/script>/.exec(component) ?? []
  const template = component.replace(/<script.*?>[^]*?<\/script>/, '')
  const attribute = (tag: string, name: string) => RegExp(`\\s${name}="(.*?)"`, 's').exec(tag)?.[1]
  // A template uses refs without `.value`. `proxyRefs` gives the fields the same types: a
  // `Ref<number>` is sent as a number.
  const sent = (fields = '{}') => `proxyRefs(${fields})`
  const requests = [
    ...Array.from(
      template.matchAll(/@click="exportFile\(('.*?')(?:, (.*))?\)"/g),
      ([, path, body]) => `$http.download(${path}${body ? `, ${sent(body)}` : ''})`,
    ),
    ...Array.from(
      template.matchAll(/<ExportMenu\s.*?\/>/gs),
      ([tag]) => `$http.download('${attribute(tag, 'path')}', ${sent(attribute(tag, ':query'))})`,
    ),
    ...Array.from(template.matchAll(/<SheetImport\s.*?\spath=.*?\n? *\/?>\n/gs), ([tag]) => {
      // A handler that is a plain function name tells the type of the answer by its first
      // parameter. For any other handler, `string[]` is assumed.
      const [reader] = /^\w+$/.exec(attribute(tag, '@done') ?? '') ?? []
      const answer = reader ? `Parameters<typeof ${reader}>[0]` : 'string[]'
      return `$http.post<${answer}>('${attribute(tag, 'path')}', { file: new File([], ''), ...${sent(attribute(tag, ':fields'))} })`
    }),
  ]
  const imports = [
    "import { proxyRefs } from 'vue'",
    /\$http\b/.test(script) ? '' : "import { $http } from '@/foundation'",
  ]
  // The line break ends a comment in the last line of a script, and the semicolon keeps a request
  // from continuing the statement before it.
  return [script, ...(requests.length ? imports : []), ...requests].join('\n;')
}

/**
 * The page's files that make requests, with their types. Of the packages, only Vue's types are read: all others take most
 * of the time, and no request has them.
 */
export function openPage() {
  const { config } = ts.readConfigFile(root + 'tsconfig.json', ts.sys.readFile)
  // Just the options are wanted, so the search for files is switched off.
  const { options } = ts.parseJsonConfigFileContent({ ...config, files: [], include: [] }, ts.sys, root)
  const scripts = new Map<string, string>()
  // Sorted, so that the compiler gets the files in the same order on every system.
  for (const name of readdirSync(root + 'src', { recursive: true, encoding: 'utf8' }).sort()) {
    // Takes `offers.ts` and `Offers.vue`, but neither `offers.test.ts` nor `env.d.ts`.
    if (!/(?<!\.test|\.d)\.(ts|vue)$/.test(name)) continue
    const text = readFileSync(`${root}src/${name}`, 'utf8')
    if (!/\$http|\$pyapi|exportFile|<SheetImport|<ExportMenu/.test(text)) continue
    const path = `${root}src/${name.replaceAll('\\', '/')}`
    // `Offers.vue` becomes `Offers.vue.ts`, where the compiler looks for an import of
    // `./Offers.vue`.
    if (name.endsWith('.vue')) scripts.set(path + '.ts', scriptOf(text))
    else scripts.set(path, text)
  }
  const host = ts.createCompilerHost(options)
  const { fileExists, readFile } = host
  // Files in memory come first. Other packages seem not to exist, so their imports stay
  // unresolved.
  host.fileExists = (name) => scripts.has(name) || (!/node_modules\/(?!vue\/|@vue\/)/.test(name) && fileExists(name))
  host.readFile = (name) => scripts.get(name) ?? readFile(name)
  const program = ts.createProgram([...scripts.keys()], { ...options, types: [] }, host)
  return { program, files: [...scripts.keys()].map((name) => program.getSourceFile(name)!) }
}

/** A comment in one line. */
export const textOf = (comment: ts.SymbolDisplayPart[]) => ts.displayPartsToString(comment).replace(/\s+/g, ' ').trim()

/** Where the code declares a variable, parameter or function, in this file or in another one. */
export function declarationOf(node: ts.Node, checker: ts.TypeChecker) {
  const symbol = checker.getSymbolAtLocation(node)
  // The symbol of an imported name stands for the import, so it is followed to where the name is
  // declared.
  const original = symbol && symbol.flags & ts.SymbolFlags.Alias ? checker.getAliasedSymbol(symbol) : symbol
  return original?.valueDeclaration
}
export function initialValue(variable: ts.Node, checker: ts.TypeChecker) {
  const declaration = declarationOf(variable, checker)
  // Undefined for parameters, functions, destructured names and variables without an initial
  // value.
  return declaration && ts.isVariableDeclaration(declaration) ? declaration.initializer : undefined
}
