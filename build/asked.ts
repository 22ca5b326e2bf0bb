/*
 * Lists which fields the client sends to each action of the service, read by the TypeScript
 * checker from the types in its code. `askedOf` takes the program from `openPage`, looks at each
 * call, and finds in `ways` how the called function asks. It then turns the address into texts and
 * the query and body into fields, and gathers them in `found`. As functions that pass an address
 * on are added to `ways` during a visit, the visits are repeated until none is new.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import ts from 'typescript'

const { SymbolFlags, TypeFlags } = ts
const root = fileURLToPath(new URL('..', import.meta.url)).replaceAll('\\', '/')

/** The kinds that a value may be of, as they are written behind its name: nothing for a text. */
type Kinds = Set<string>
type Fields = Map<string, { kinds: Kinds; optional: boolean }>

/** How a function asks: which of its arguments has the address, and which one, or what, is sent. */
interface Way {
  method: string
  path: number
  body?: number | ts.Type
}
const ask: Way = { method: 'GET', path: 0 }
const post: Way = { method: 'POST', path: 0, body: 1 }
const requests = { get: ask, getList: ask, do: ask, delete: { method: 'DELETE', path: 0 }, post, ask: post, askList: post, download: post } // prettier-ignore

/** What these become on their way. */
const forms: Record<string, string | undefined> = { __proto__: null!, File: 'file', Blob: 'file', Date: 'text' }

/** A component's code, with what its template asks for. */
function scriptOf(component: string) {
  const [, script = ''] = /<script.*?>([^]*?)<\/script>/.exec(component) ?? []
  // Calls in the template become code for the checker: `exportFile('a/b', x)` turns into
  // `$http.post('a/b', { ...shown(x) })`. `proxyRefs` unwraps refs as a template does.
  const calls = [
    ...component.matchAll(/@click="exportFile\(('.*?')(?:, (.*))?\)"/g),
    ...component.matchAll(/<ExportMenu\s+path=(".*?")\s+:query="(.*?)"/g),
    ...component.matchAll(/<SheetImport[^>]*?\spath=(".*?")(?:[^>]*?:fields="(.*?)")?/g),
  ].map(([tag, path, sent = '{}']) => {
    const file = tag.startsWith('<Sheet') ? "file: new File([], '')," : ''
    return `$http.post(${path}, { ${file} ...shown(${sent}) })`
  })
  return [script, ...(calls.length ? ["import { proxyRefs as shown } from 'vue'"] : []), ...calls].join('\n;')
}

/** The page's files that ask for anything. Of the packages, whose types take most of the time, only Vue's are read. */
function openPage() {
  const { config } = ts.readConfigFile(root + 'tsconfig.json', ts.sys.readFile)
  const { options } = ts.parseJsonConfigFileContent({ ...config, files: [], include: [] }, ts.sys, root)
  const scripts = new Map<string, string>()
  for (const name of readdirSync(root + 'src', { recursive: true, encoding: 'utf8' }).sort()) {
    if (!/(?<!\.test|\.d)\.(ts|vue)$/.test(name)) continue
    const text = readFileSync(`${root}src/${name}`, 'utf8')
    if (!/\$http|\$pyapi|exportFile|<SheetImport|<ExportMenu/.test(text)) continue
    const path = `${root}src/${name.replaceAll('\\', '/')}`
    // An import of `X.vue` is looked up as `X.vue.ts`, so under this name the checker finds the
    // extracted script.
    if (name.endsWith('.vue')) scripts.set(path + '.ts', scriptOf(text))
    else scripts.set(path, text)
  }
  const host = ts.createCompilerHost(options)
  const { fileExists, readFile } = host
  host.fileExists = (name) => scripts.has(name) || (!/node_modules\/(?!vue\/|@vue\/)/.test(name) && fileExists(name))
  host.readFile = (name) => scripts.get(name) ?? readFile(name)
  const program = ts.createProgram([...scripts.keys()], { ...options, types: [] }, host)
  return { checker: program.getTypeChecker(), sources: [...scripts.keys()].map((name) => program.getSourceFile(name)!) }
}

/**
 * What the page sends with each call, as its types say: a line for every action that the service knows. Nothing needs to
 * run for it, and a field that nobody fills in a test is there, too.
 */
export function askedOf(isAction: (path: string) => boolean): string[] {
  const { checker, sources } = openPage()

  const isList = (type: ts.Type) => checker.isArrayType(type) || checker.isTupleType(type)
  function kindsOf(exact: ts.Type, around: readonly ts.Type[] = []): Kinds {
    // The order of these checks matters: `boolean` is itself a union of two literals, and a
    // literal also counts as a text or number. A missing value has no kind; it shows as `?` at the
    // field. `around` holds the records being read, so that one that contains itself ends as
    // `{same}`.
    const type = checker.getBaseConstraintOfType(exact) ?? exact
    if (type.flags & (TypeFlags.Undefined | TypeFlags.Null)) return new Set()
    if (type.flags & TypeFlags.Any) return new Set(['any'])
    if (type.flags & TypeFlags.BooleanLike) return new Set(['boolean'])
    if (type.isUnion()) return new Set(type.types.flatMap((one) => [...kindsOf(one, around)]))
    if (type.isStringLiteral() || type.isNumberLiteral()) return new Set([`${type.value}` || "''"])
    if (type.flags & TypeFlags.NumberLike) return new Set(['number'])
    if (type.flags & TypeFlags.StringLike) return new Set(['text'])
    // `forms` has no prototype, so a type with a name like `constructor` finds nothing in it.
    // Without this step, a date would be listed by its methods.
    const form = forms[type.symbol?.name]
    if (form) return new Set([form])
    if (around.includes(type)) return new Set(['{same}'])
    const [element] = isList(type) ? checker.getTypeArguments(type as ts.TypeReference) : []
    // The list's own brackets replace the mark of its element: `:number` becomes `[number]`,
    // `{id:number}` becomes `[id:number]`, and a list of texts is `[]`.
    if (element) return new Set([`[${written(kindsOf(element, around)).replace(/^:|^\{(.*)\}$/, '$1')}]`])
    const fields = fieldsOf(type, [...around, type])
    return new Set([fields.size ? `{${listed(fields)}}` : 'any'])
  }
  function fieldsOf(type: ts.Type, around: readonly ts.Type[] = []): Fields {
    if (isList(type)) return new Map([['', { kinds: kindsOf(type), optional: false }]])
    if (type.symbol?.name === 'FormData') return new Map([['file', { kinds: new Set(['file']), optional: false }]])
    const fields = checker.getPropertiesOfType(type).map((field) => {
      const held = checker.getTypeOfSymbol(field)
      const optional = !!(field.flags & SymbolFlags.Optional) || checker.getNonNullableType(held) !== held
      return [field.name, { kinds: kindsOf(held, around), optional }] as const
    })
    return new Map(fields)
  }
  function written(kinds: Kinds) {
    // `any` is dropped as soon as another kind is known. A number or text gives `:number|text`, a
    // text alone nothing, and no kinds at all `:any`.
    const known = [...kinds].filter((kind) => kind !== 'any')
    const text = known.sort().join('|') || 'any'
    return text === 'text' ? '' : /^[[{]/.test(text) ? text : ':' + text
  }
  /** In a fixed order: that of the types depends on which file is read first. */
  const listed = (fields: Fields) =>
    [...fields]
      .map(([name, { kinds, optional }]) => name + (optional ? '?' : '') + written(kinds))
      .sort()
      .join(' ')

  const declared = (node: ts.Node) => checker.getSymbolAtLocation(node)?.valueDeclaration

  /** The addresses that an expression may stand for. A value in the path is "{its name}", one in the query its kinds. */
  function addressesOf(node: ts.Node): string[] {
    if (ts.isLiteralExpression(node) || ts.isTemplateLiteralToken(node)) return [node.text]
    if (ts.isParenthesizedExpression(node)) return addressesOf(node.expression)
    if (ts.isConditionalExpression(node)) return [node.whenTrue, node.whenFalse].flatMap(addressesOf)
    const parts: ts.Node[] = []
    // `forEachChild` stops at the first truthy result, and `push` returns a length: hence the
    // `void`.
    if (ts.isBinaryExpression(node) || ts.isTemplateExpression(node) || ts.isTemplateSpan(node))
      ts.forEachChild(node, (part) => void (part.kind === ts.SyntaxKind.PlusToken || parts.push(part)))
    if (parts.length)
      return parts.map(addressesOf).reduce((all, ends) => all.flatMap((one) => ends.map((end) => one + end)))
    const type = checker.getTypeAtLocation(node)
    const types = type.isUnion() ? type.types : [type]
    if (types.every((one) => one.isStringLiteral())) return types.map(({ value }) => value)
    if (ts.isCallExpression(node) && node.expression.getText() === 'queryText')
      return ['?' + listed(fieldsOf(checker.getTypeAtLocation(node.arguments[0])))]
    // A plain text is followed to where its variable gets its value, or to what an arrow function
    // returns. If that leads nowhere, it becomes a placeholder: a numeric `row.id` gives
    // `{id:number}`.
    const made = declared(ts.isCallExpression(node) ? node.expression : node)
    const value = made && ts.isVariableDeclaration(made) ? made.initializer : undefined
    if (value && type.flags & TypeFlags.String) return addressesOf(ts.isArrowFunction(value) ? value.body : value)
    return [`{${/\w+$/.exec(node.getText())?.[0]}${written(kindsOf(type))}}`]
  }
  /** "?a=1&b={id:number}", or as `listed` writes it. */
  function queried(query: string): Fields {
    // For `a=1&b={id:number}`, `a` gets the kind `1` and `b` the kind `number`; `{id}` alone
    // leaves the kinds empty and counts as `text`. The last alternative reads `size?:number`,
    // where the `?` makes the field optional.
    const pairs = Array.from(query.matchAll(/(\w+)(\??)(?:=(?:\{\w*:?(.*?)\}|([^&]*))|:(\S+))?/g))
    return new Map(pairs.map(([, name, optional, kinds, value, said]) => [name, { kinds: new Set((kinds || value || said || 'text').split('|')), optional: !!optional }])) // prettier-ignore
  }

  /** Forms are filled with a record, or with a file alone. */
  function sentBy(body: ts.Expression): ts.Type {
    const type = checker.getTypeAtLocation(body)
    if (type.symbol?.name !== 'FormData') return type
    // If the form comes from a call, the type of that call's first argument stands for it;
    // otherwise the `FormData` itself does, which `fieldsOf` lists as a lone file.
    const made = declared(body)
    const call = made && ts.isVariableDeclaration(made) ? made.initializer : undefined
    return call && ts.isCallExpression(call) ? checker.getTypeAtLocation(call.arguments[0]) : type
  }

  const ways = new Map<string, Way>(
    Object.entries(requests).flatMap(([name, way]) => [[`$http.${name}`, way] as const, [`$pyapi.${name}`, way]]),
  )
  const found = new Map<string, Fields[]>()

  /** A function that is given the address asks in its turn: it is looked for under its name. */
  function noteAsker(path: ts.ParameterDeclaration, { method }: Way, sent?: ts.Expression) {
    const { parent } = path
    const name = ts.isVariableDeclaration(parent.parent) ? parent.parent.name : parent.name
    const places: readonly ts.Node[] = parent.parameters
    // If the body is a parameter as well, its place is noted and each caller's own argument gets
    // read; otherwise its type here holds for all callers. With `load = (path, data) =>
    // $http.post(path, data)`, `load` gets `path: 0` and `body: 1`.
    const place = sent ? places.indexOf(declared(sent)!) : -1
    const body = place < 0 ? sent && checker.getTypeAtLocation(sent) : place
    if (name) ways.set(name.getText(), { method, path: places.indexOf(path), body })
  }

  function visit(node: ts.Node) {
    ts.forEachChild(node, visit)
    const way = ts.isCallExpression(node) ? ways.get(node.expression.getText()) : undefined
    const { arguments: given } = node as ts.CallExpression
    if (!way || !given[way.path]) return
    const sent = typeof way.body === 'number' ? given[way.body] : undefined
    const from = declared(given[way.path])
    if (from && ts.isParameter(from)) return noteAsker(from, way, sent)
    const body = sent ? sentBy(sent) : typeof way.body === 'object' ? way.body : undefined
    for (const address of addressesOf(given[way.path])) {
      const [path, query] = address.split(/\?(.*)/s)
      // `isAction` gets a path as it would be requested: `product/{id:number}/detail` is tested as
      // `product/1/detail`, and listed as `product/{id}/detail`.
      if (!isAction(path.replace(/\{.*?\}/g, '1'))) continue
      const name = `${way.method} ${path.replace(/\{(\w+).*?\}/g, '{$1}')}`
      // Each member of a union is a place of its own, so a field that one of them lacks becomes
      // optional in `together`.
      const bodies = body?.isUnion() ? body.types : [body]
      const sets = bodies.map((one) => new Map([...queried(query ?? ''), ...(one ? fieldsOf(one) : [])]))
      found.set(name, [...(found.get(name) ?? []), ...sets])
    }
  }
  // Each round starts with an empty `found`, or the same places would be entered again. A round
  // may add functions whose callers it has already passed, so the full result comes from the last
  // one, which adds none.
  for (let before = -1; before < ways.size;) {
    before = ways.size
    found.clear()
    sources.forEach(visit)
  }

  /** What several places send to one action. */
  function together(places: Fields[]): Fields {
    const names = new Set(places.flatMap((fields) => [...fields.keys()]))
    const field = (name: string) => ({
      kinds: new Set(places.flatMap((fields) => [...(fields.get(name)?.kinds ?? [])])),
      optional: places.some((fields) => fields.get(name)?.optional ?? true),
    })
    return new Map([...names].map((name) => [name, field(name)]))
  }
  return [...found].map(([name, places]) => `${name}  ${listed(together(places))}`.trim())
}
