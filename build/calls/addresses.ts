import ts from 'typescript'
import type { Schema, Schemas } from '../../demo-backend/contract'
import { initialValue } from './page'
import { recordOf } from './schemas'

/** An address without its host: "product/{id}/detail" with the type of the id, and the values behind the "?". */
export interface Address {
  path: string
  ids: Schemas
  query: Schema
}

/** Gives a function that reads the address of a request from its code: several, where a part depends on a condition. */
export function addressReader(checker: ts.TypeChecker, schemaOf: (type: ts.Type) => Schema) {
  /** Values that the code inserts into addresses. A text has "{3}" in place of the value with this number. */
  const values: { name: string; schema: Schema }[] = []
  const placeFor = (name: string, type: ts.Type) => `{${values.push({ name, schema: schemaOf(type) }) - 1}}`

  /** The texts that an expression may stand for. */
  function textsOf(node: ts.Node): string[] {
    const join = (...parts: ts.Node[]) =>
      parts.map(textsOf).reduce((starts, ends) => starts.flatMap((start) => ends.map((end) => start + end)))
    if (ts.isLiteralExpression(node) || ts.isTemplateLiteralToken(node)) return [node.text]
    if (ts.isParenthesizedExpression(node)) return textsOf(node.expression)
    if (ts.isConditionalExpression(node)) return [node.whenTrue, node.whenFalse].flatMap(textsOf)
    if (ts.isBinaryExpression(node)) return join(node.left, node.right)
    if (ts.isTemplateExpression(node)) return join(node.head, ...node.templateSpans)
    if (ts.isTemplateSpan(node)) return join(node.expression, node.literal)

    const type = checker.getTypeAtLocation(node)
    const types = type.isUnion() ? type.types : [type]
    if (types.every((one) => one.isStringLiteral())) return types.map(({ value }) => value)
    if (ts.isCallExpression(node) && node.expression.getText() === 'queryText')
      return ['?' + placeFor('', checker.getTypeAtLocation(node.arguments[0]))]
    const value = initialValue(ts.isCallExpression(node) ? node.expression : node, checker)
    if (value && type.flags & ts.TypeFlags.String) return textsOf(ts.isArrowFunction(value) ? value.body : value)
    return [placeFor(/\w+$/.exec(node.getText())?.[0] ?? '', type)]
  }

  /** Reads "id={3}&type=1&{4}", where the last one is a whole record. */
  function readQuery(text: string): Schema {
    const pairs = text.split(/[?&]/).filter(Boolean)
    const schemaIn = (part = '') => values[Number(/^\{(\d+)\}$/.exec(part)?.[1])]?.schema
    const single = pairs
      .filter((pair) => !schemaIn(pair))
      .map((pair): [string, Schema] => {
        const [name, value] = pair.split('=')
        return [name, schemaIn(value) ?? (value ? { type: 'string', enum: [value] } : { type: 'string' })]
      })
    return { allOf: [...pairs.flatMap((pair) => schemaIn(pair) ?? []), recordOf(Object.fromEntries(single))] }
  }

  function readAddress(text: string): Address {
    const [place, query = ''] = text.split(/\?(.*)/s)
    const ids: Schemas = {}
    const path = place.replace(/\{(\d+)\}/g, (_, number) => {
      const { name, schema } = values[number]
      ids[name] = schema
      return `{${name}}`
    })
    return { path, ids, query: readQuery(query) }
  }

  const isUnknown = (text: string) => /^\{\d+\}(\?|$)/.test(text)
  return (node: ts.Expression) =>
    textsOf(node)
      .filter((text) => !isUnknown(text))
      .map(readAddress)
}
