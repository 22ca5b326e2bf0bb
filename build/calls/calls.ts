import ts from 'typescript'
import type { Schema, Schemas } from '../../demo-backend/contract'
import { addressReader, type Address } from './addresses'
import { readCodes } from './codes'
import { declarationOf, initialValue, openPage, textOf } from './page'
import { typeReader, withParameters } from './schemas'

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

/** A function that makes a request. `address` and `body` are the places of these arguments. */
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
  const readAddresses = addressReader(checker, schemaOf)

  /** The schema of a body; for a form, that of the record that fills it. */
  function readBody(body: ts.Expression) {
    const type = checker.getTypeAtLocation(body)
    const made = type.symbol?.name === 'FormData' ? initialValue(body, checker) : undefined
    return schemaOf(made && ts.isCallExpression(made) ? checker.getTypeAtLocation(made.arguments[0]) : type)
  }

  /** The schema of the data in a `Reply`; none if the code only looks whether all went well. */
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

  /** What the caller of a generic function writes in "<…>". */
  function typesGiven(call: ts.CallExpression) {
    const parameters = checker.getResolvedSignature(call)?.declaration?.typeParameters ?? []
    const pairs = (call.typeArguments ?? []).map((given, at): [ts.Type, Schema] => [
      checker.getTypeAtLocation(parameters[at] as ts.TypeParameterDeclaration),
      schemaOf(checker.getTypeFromTypeNode(given)),
    ])
    return new Map(pairs)
  }

  /** Functions of the page that get the address of a request from their callers. */
  const requesters = new Map<ts.Node | undefined, Requester>()
  /** To resolve every call would take long: only those with such a name are. */
  const requesterNames = new Set<string | undefined>()
  function requesterOf(call: ts.CallExpression) {
    const called = call.expression.getText()
    const [, client, name] = /^\$(http|pyapi)\.(\w+)$/.exec(called) ?? []
    if (client) return clients[name] && { ...clients[name], base: client === 'http' ? '/api/' : '/email/' }
    return requesterNames.has(called) ? requesters.get(checker.getResolvedSignature(call)?.declaration) : undefined
  }
  function addRequester(address: ts.ParameterDeclaration, body: ts.Node | undefined, requester: Requester) {
    const { parent } = address
    const parameters: readonly ts.Node[] = parent.parameters
    const bodyPlace = body ? parameters.indexOf(declarationOf(body, checker)!) : -1
    requesters.set(parent, {
      ...requester,
      address: parameters.indexOf(address),
      ...(bodyPlace < 0 ? { body: undefined } : { body: bodyPlace, sent: undefined }),
    })
    requesterNames.add((ts.isVariableDeclaration(parent.parent) ? parent.parent : parent).name?.getText())
  }

  const found = new Map<string, ServiceCall>()
  function addCall(node: ts.Node, address: Address, { method, base, asks, downloads, sent, answer }: Requester) {
    const { ids, query } = address
    const path = base + address.path
    const key = `${method} ${path}`
    const [, area] = /\/src\/(\w+)/.exec(node.getSourceFile().fileName)!
    const empty = { queries: [], bodies: [], answers: [] }
    const meaning = commentOn(node)
    const call = found.get(key) ?? { method, path, area, ids, meaning, asks: true, downloads: false, ...empty }
    found.set(key, call)
    // Where the comments of several callers differ, each tells only what its caller does with the call.
    if (call.meaning !== meaning) call.meaning = ''
    call.asks &&= !!asks
    call.downloads ||= !!downloads
    call.queries.push(withParameters(query))
    if (sent) call.bodies.push(withParameters(sent))
    if (answer) call.answers.push(withParameters(answer))
  }

  function visit(node: ts.Node) {
    ts.forEachChild(node, visit)
    const requester = ts.isCallExpression(node) ? requesterOf(node) : undefined
    if (requester) readCall(node as ts.CallExpression, requester)
  }
  function readCall(call: ts.CallExpression, requester: Requester) {
    const address = call.arguments[requester.address]
    if (!address) return
    const body = requester.body === undefined ? undefined : call.arguments[requester.body]
    const sent = body ? readBody(body) : requester.sent
    const answer = requester.answer ? withParameters(requester.answer, typesGiven(call)) : readAnswer(call)
    const parameter = declarationOf(address, checker)
    if (parameter && ts.isParameter(parameter)) return addRequester(parameter, body, { ...requester, sent, answer })
    const method = requester.downloads && !body ? 'GET' : requester.method
    for (const found of readAddresses(address)) addCall(call, found, { ...requester, method, sent, answer })
  }

  // Functions may be called in files that come before their own: read all again until no new function is found.
  let known
  do {
    known = requesters.size
    found.clear()
    files.forEach(visit)
  } while (requesters.size > known)
  return { calls: [...found.values()], records: named, codes: readCodes(program) }
}
