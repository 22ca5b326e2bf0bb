import ts from 'typescript'
import type { Schema, Schemas } from '../../demo-backend/contract'
import { readCodes } from './codes'
import { openPage, textOf } from './page'
import { recordOf, typeReader, withParameters } from './schemas'

/** An action of the service. The lists have an entry for each place in the page's code that calls it. */
export interface ServiceCall {
  method: string
  /** As "/api/product/{id}/detail". */
  path: string
  /** The area whose code calls it. */
  area: string
  meaning: string
  /** It only asks: nothing changes by it. */
  asks: boolean
  /** The answer is a file. */
  downloads: boolean
  /** Values in the address: the `{id}` of its path, and records that stand behind the "?". */
  ids: Schemas
  queries: Schema[]
  bodies: Schema[]
  answers: Schema[]
}

/** A function that makes a request: its method, and which of its arguments are the address and the body. */
interface Requester {
  method: string
  /** "/email/" for the mail service. */
  base?: string
  asks?: boolean
  downloads?: boolean
  address: number
  body?: number
  /** Schemas of the body and the answer, if the function itself determines them. */
  sent?: Schema
  answer?: Schema
}
const get: Requester = { method: 'GET', address: 0, asks: true }
const ask: Requester = { method: 'POST', address: 0, body: 1, asks: true }
/** The functions of `$http` and `$pyapi`. */
const clients: Record<string, Requester | undefined> = {
  get,
  getList: get,
  ask,
  askList: ask,
  download: { ...ask, downloads: true },
  do: { ...get, asks: false },
  post: { ...ask, asks: false },
  delete: { method: 'DELETE', address: 0 },
}

/** Finds the page's calls by their types: nothing has to run for it, and a field that no test fills is found, too. */
export function findCalls() {
  const { program, files } = openPage()
  const checker = program.getTypeChecker()
  const { schemaOf, named } = typeReader(checker)

  function declarationOf(node: ts.Node) {
    const symbol = checker.getSymbolAtLocation(node)
    const original = symbol && symbol.flags & ts.SymbolFlags.Alias ? checker.getAliasedSymbol(symbol) : symbol
    return original?.valueDeclaration
  }
  function initialValue(node: ts.Node) {
    const declaration = declarationOf(node)
    return declaration && ts.isVariableDeclaration(declaration) ? declaration.initializer : undefined
  }

  /** Values that the code inserts into addresses. An address has "{3}" in place of the value with this number. */
  const values: { name: string; schema: Schema }[] = []
  const placeFor = (name: string, type: ts.Type) => `{${values.push({ name, schema: schemaOf(type) }) - 1}}`

  /** The addresses that an expression may stand for: several, where a part depends on a condition. */
  function addressesOf(node: ts.Node): string[] {
    const join = (...parts: ts.Node[]) =>
      parts.map(addressesOf).reduce((starts, ends) => starts.flatMap((start) => ends.map((end) => start + end)))
    if (ts.isLiteralExpression(node) || ts.isTemplateLiteralToken(node)) return [node.text]
    if (ts.isParenthesizedExpression(node)) return addressesOf(node.expression)
    if (ts.isConditionalExpression(node)) return [node.whenTrue, node.whenFalse].flatMap(addressesOf)
    if (ts.isBinaryExpression(node)) return join(node.left, node.right)
    if (ts.isTemplateExpression(node)) return join(node.head, ...node.templateSpans)
    if (ts.isTemplateSpan(node)) return join(node.expression, node.literal)

    const type = checker.getTypeAtLocation(node)
    const types = type.isUnion() ? type.types : [type]
    if (types.every((one) => one.isStringLiteral())) return types.map(({ value }) => value)
    if (ts.isCallExpression(node) && node.expression.getText() === 'queryText')
      return ['?' + placeFor('', checker.getTypeAtLocation(node.arguments[0]))]
    const value = initialValue(ts.isCallExpression(node) ? node.expression : node)
    if (value && type.flags & ts.TypeFlags.String) return addressesOf(ts.isArrowFunction(value) ? value.body : value)
    return [placeFor(/\w+$/.exec(node.getText())?.[0] ?? '', type)]
  }

  /** Of "id={3}&type=1&{4}", where the last one is a whole record. */
  function readQuery(query: string): Schema[] {
    const pairs = query.split(/[?&]/).filter(Boolean)
    const valueOf = (text = '') => values[Number(/^\{(\d+)\}$/.exec(text)?.[1])]?.schema
    const single = pairs
      .filter((pair) => !valueOf(pair))
      .map((pair): [string, Schema] => {
        const [name, value] = pair.split('=')
        return [name, valueOf(value) ?? (value ? { type: 'string', enum: [value] } : { type: 'string' })]
      })
    return [...pairs.flatMap((pair) => valueOf(pair) ?? []), recordOf(Object.fromEntries(single))]
  }

  /** Of a form, the record that fills it. */
  function readBody(body: ts.Expression) {
    const type = checker.getTypeAtLocation(body)
    const made = type.symbol?.name === 'FormData' ? initialValue(body) : undefined
    return schemaOf(made && ts.isCallExpression(made) ? checker.getTypeAtLocation(made.arguments[0]) : type)
  }

  /** The data of a `Reply`; nothing if its caller only looks whether all went well. */
  function readAnswer(call: ts.Expression) {
    const reply = checker.getAwaitedType(checker.getTypeAtLocation(call))
    const replies = reply?.isUnion() ? reply.types : reply ? [reply] : []
    const data = replies.flatMap((one) => checker.getPropertyOfType(one, 'data') ?? [])
    const type = data
      .map((one) => checker.getTypeOfSymbol(one))
      .find(({ flags }) => !(flags & (ts.TypeFlags.Undefined | ts.TypeFlags.Unknown)))
    return type && schemaOf(type)
  }

  /** The comment on the function that makes the call; elsewhere than in an `api.ts`, only if it does nothing else. */
  function commentOn(call: ts.Node) {
    const statement = ts.findAncestor(call, (node) => ts.isSourceFile(node.parent))!
    const made = ts.isVariableStatement(statement) ? statement.declarationList.declarations[0] : statement
    const name = ts.isVariableDeclaration(made) || ts.isFunctionDeclaration(made) ? made.name : undefined
    const value = ts.isVariableDeclaration(made) && made.initializer
    const doesNothingElse = value && ts.isArrowFunction(value) && !ts.isBlock(value.body)
    const tells = doesNothingElse || call.getSourceFile().fileName.endsWith('.api.ts')
    const symbol = name && tells && checker.getSymbolAtLocation(name)
    return symbol ? textOf(symbol.getDocumentationComment(checker)) : ''
  }

  /** Functions of the page that are given an address. To resolve each call would take long: their names come first. */
  const requesters = new Map<ts.Node | undefined, Requester>()
  const requesterNames = new Set<string | undefined>()
  function requesterOf(call: ts.CallExpression) {
    const called = call.expression.getText()
    const [, client, name] = /^\$(http|pyapi)\.(\w+)$/.exec(called) ?? []
    if (client) return clients[name] && { ...clients[name], base: client === 'http' ? '/api/' : '/email/' }
    return requesterNames.has(called) ? requesters.get(checker.getResolvedSignature(call)?.declaration) : undefined
  }

  /** Of a generic function, what its caller writes in "<…>". */
  function typesGiven(call: ts.CallExpression) {
    const parameters = checker.getResolvedSignature(call)?.declaration?.typeParameters ?? []
    const pairs = (call.typeArguments ?? []).map((given, at): [ts.Type, Schema] => [
      checker.getTypeAtLocation(parameters[at] as ts.TypeParameterDeclaration),
      schemaOf(checker.getTypeFromTypeNode(given)),
    ])
    return new Map(pairs)
  }

  const found = new Map<string, ServiceCall>()
  function visit(node: ts.Node) {
    ts.forEachChild(node, visit)
    if (!ts.isCallExpression(node)) return
    const requester = requesterOf(node)
    const { arguments: given } = node
    if (!requester || !given[requester.address]) return
    const body = requester.body === undefined ? undefined : given[requester.body]
    const sent = body ? readBody(body) : requester.sent
    const answer = requester.answer ? withParameters(requester.answer, typesGiven(node)) : readAnswer(node)

    const parameter = declarationOf(given[requester.address])
    if (parameter && ts.isParameter(parameter)) {
      const { parent } = parameter
      const places: readonly ts.Node[] = parent.parameters
      const bodyPlace = places.indexOf((body && declarationOf(body)) ?? parent)
      const own = { ...requester, body: undefined, address: places.indexOf(parameter), answer }
      requesters.set(parent, bodyPlace < 0 ? { ...own, sent } : { ...own, body: bodyPlace })
      requesterNames.add((ts.isVariableDeclaration(parent.parent) ? parent.parent : parent).name?.getText())
      return
    }
    const method = requester.downloads && !body ? 'GET' : requester.method
    for (const address of addressesOf(given[requester.address])) {
      const [place, query = ''] = address.split(/\?(.*)/s)
      // The whole address comes from elsewhere.
      if (/^\{\d+\}$/.test(place)) continue
      const ids: Schemas = {}
      const path = (requester.base + place).replace(/\{(\d+)\}/g, (_, number) => {
        const { name, schema } = values[number]
        ids[name] = schema
        return `{${name}}`
      })
      const key = `${method} ${path}`
      const [, area] = /\/src\/(\w+)/.exec(node.getSourceFile().fileName)!
      const empty = { queries: [], bodies: [], answers: [] }
      const meaning = commentOn(node)
      const call = found.get(key) ?? { method, path, area, ids, meaning, asks: true, downloads: false, ...empty }
      found.set(key, call)
      // With several callers, a comment may tell what one of them asks for.
      if (call.meaning !== meaning) call.meaning = ''
      call.asks &&= !!requester.asks
      call.downloads ||= !!requester.downloads
      call.queries.push(withParameters({ allOf: readQuery(query) }))
      if (sent) call.bodies.push(withParameters(sent))
      if (answer) call.answers.push(withParameters(answer))
    }
  }

  // Each round may find functions whose callers only the next one knows.
  for (let before = -1; before < requesters.size;) {
    before = requesters.size
    found.clear()
    files.forEach(visit)
  }
  return { calls: [...found.values()], records: named, codes: readCodes(program) }
}
