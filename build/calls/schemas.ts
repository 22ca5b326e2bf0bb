/*
 * Makes JSON schemas of TypeScript types and joins several schemas into one. `schemaOf` goes down
 * through a type; a record with a name becomes a `$ref`, and its schema is put into `named` on the
 * way, so `named` is complete only when all types have been read. `union` and `joinFields` call
 * each other to join values and records at any depth. The list `parameters` is shared by all
 * readers of this module: a placeholder is an index into it, which `withParameters` resolves
 * afterwards.
 */
import ts from 'typescript'
import type { Schema, Schemas } from '../../demo-backend/contract'
import { textOf } from './page'

const { SymbolFlags, TypeFlags } = ts

/** A record with these fields; of `optional` ones, any may be missing. */
export const recordOf = (properties: Schemas, optional: string[] = []): Schema => {
  const required = Object.keys(properties).filter((name) => !optional.includes(name))
  // Without required fields the key is left out: spreading the length 0 adds nothing.
  return { type: 'object', properties, ...(required.length && { required }) }
}
export const refTo = (name: string): Schema => ({ $ref: '#/components/schemas/' + name })
const isRef = ({ $ref }: Schema) => !!$ref
/**
 * Compares by JSON text, so schemas with the same keys in another order count as different. The
 * place of the first among equals is kept.
 */
const distinct = <T>(all: T[]) => [...new Map(all.map((one) => [JSON.stringify(one), one])).values()]

/** The fields of several records in one; those that some don't have are optional. */
export function joinFields(records: Schema[]): Schema {
  const names = distinct(records.flatMap(({ properties = {} }) => Object.keys(properties)))
  const properties = names.map((name): [string, Schema] => {
    // Records without the field add nothing.
    const found = records.flatMap((record) => record.properties?.[name] ?? [])
    const description = found.find((field) => field.description)?.description
    // Descriptions are taken off before the union: two text fields that differ in their comments
    // alone would otherwise become an `anyOf`. The first description found is put back.
    return [name, { ...union(found.map(({ description: _, ...field }) => field)), ...(description && { description }) }]
  })
  // A field stays required if each record requires it. If one record requires `a` and `b` and
  // another just `a`, then `b` is optional.
  const optional = names.filter((name) => !records.every(({ required }) => required?.includes(name)))
  const others = records.flatMap(({ additionalProperties }) => additionalProperties ?? [])
  return {
    ...recordOf(Object.fromEntries(properties), optional),
    ...(others.length && { additionalProperties: union(others) }),
  }
}

/** A value that fits one of these schemas. Records without a name become one. */
export function union(schemas: Schema[]): Schema {
  // Takes nested choices apart and drops empty schemas, which stand for null, undefined and
  // unknown types. `string | null` thus leaves a single schema, `{ type: 'string' }`.
  const all = distinct(schemas.flatMap((one) => one.anyOf ?? one).filter((one) => Object.keys(one).length))
  if (all.length < 2) return all[0] ?? {}
  // Arrays become one array: `string[] | number[]` has items that are a string or a number.
  const entries = all.flatMap(({ items }) => items ?? [])
  const values = all.flatMap((one) => one.enum ?? [])
  // A bare `$ref` has neither `type` nor `allOf`, so named records aren't merged but remain
  // choices of their own.
  const records = all.filter(({ type, allOf }) => type === 'object' || allOf)
  const includes = distinct(records.flatMap(({ allOf = [] }) => allOf.filter(isRef)))
  // Of an `allOf`, the parts that aren't references; otherwise the record itself. `joinFields`
  // needs the properties at hand and can't look into a `$ref`.
  const own = records.flatMap((one) => one.allOf?.filter((part) => !isRef(part)) ?? one)
  // The first line keeps what none of the groups below takes up, so nothing appears twice. `"b" |
  // "a" | number[]` gives two choices: a string with the values "a" and "b", and an array of
  // numbers.
  const joined = [
    ...all.filter((one) => !one.items && !one.enum && !records.includes(one)),
    ...(values.length ? [oneOfValues(values)] : []),
    ...(entries.length ? [{ type: 'array', items: union(entries) }] : []),
    ...(records.length ? [extended(includes, joinFields(own))] : []),
  ]
  return joined.length > 1 ? { anyOf: joined } : joined[0]
}

/**
 * Sorts the values, so that the schema doesn't depend on the order in which they were found.
 * Values of several types, such as 1 and "1", stay apart, and `type` becomes a list.
 */
const oneOfValues = (values: Schema['enum'] & object): Schema => {
  const types = distinct(values.map((value) => typeof value))
  return {
    type: types.length > 1 ? types : types[0],
    enum: distinct(values).sort((one, other) => (one! < other! ? -1 : 1)),
  }
}
/** A record that has all fields of others, and its own. */
export const extended = (others: Schema[], own: Schema): Schema =>
  others.length ? { allOf: [...others, ...(Object.keys(own.properties ?? {}).length ? [own] : [])] } : own

/** Type parameters of generic functions: a schema names its parameter by `$ref: "<3>"` until the caller sets it. */
const parameters: { type: ts.Type; bound: Schema }[] = []

/** Replaces type parameters by the types that a caller gives, or else by their bounds. */
export function withParameters<T>(schema: T, given?: Map<ts.Type, Schema>): T {
  // Texts, numbers and the like have nothing to replace, and end the recursion.
  if (!schema || typeof schema !== 'object') return schema
  if (Array.isArray(schema)) return schema.map((one) => withParameters(one, given)) as T
  // "<3>" leads to `parameters[3]`. Any other `$ref`, or none, gives the index NaN, which finds
  // nothing, so `type` is undefined.
  const { type, bound } = parameters[Number(/^<(\d+)>$/.exec((schema as Schema).$ref ?? '')?.[1])] ?? {}
  // A parameter that `given` lacks keeps its placeholder for a later call. Without `given` the
  // bound takes its place, which is `{}` if there is none.
  if (type) return ((given ? given.get(type) : bound) ?? schema) as T
  // Builds new objects, so a generic function's schema can be used again for the next call.
  return Object.fromEntries(Object.entries(schema).map(([key, value]) => [key, withParameters(value, given)])) as T
}

/** These are sent as something else. */
const sentAs: Record<string, Schema | undefined> = {
  File: { type: 'string', format: 'binary' },
  Blob: { type: 'string', format: 'binary' },
  Date: { type: 'string' },
}

/** Makes schemas of types. `named` has those of the records with a name. */
export function typeReader(checker: ts.TypeChecker) {
  const named: Schemas = {}
  // The same name can belong to several symbols, so the symbol decides whether a record is known.
  const recordNames = new Map<ts.Symbol, string>()

  function described(schema: Schema, symbol: ts.Symbol): Schema {
    const description = textOf(symbol.getDocumentationComment(checker))
    // Adds to a copy, because `schema` may be one of the objects in `sentAs` that many fields
    // share.
    return description ? { ...schema, description } : schema
  }

  /** An interface's or alias's name, unless it stands for many types; the second record of a name gets a number. */
  function recordName(type: ts.Type) {
    // Type arguments mean that the fields vary, so the record is written out where it is used.
    const isGeneric = type.aliasTypeArguments ?? checker.getTypeArguments(type as ts.TypeReference).length
    const symbol = type.aliasSymbol ?? (type.symbol?.flags & SymbolFlags.Interface ? type.symbol : undefined)
    if (!symbol || isGeneric) return undefined
    const known = recordNames.get(symbol)
    if (known) return known
    let name = symbol.name
    for (let number = 2; named[name]; number++) name = symbol.name + number
    recordNames.set(symbol, name)
    // Reserves the name before the fields are read, so that a record which contains itself ends in
    // a `$ref`. References hold the name alone, so this object can be replaced in the next step.
    named[name] = {}
    named[name] = described(readRecord(type), symbol)
    return name
  }

  function readRecord(type: ts.Type): Schema {
    const parts = type.isIntersection() ? type.types : type.isClassOrInterface() ? checker.getBaseTypes(type) : []
    // Asking for the name also makes the schema of the part, so the references below have a
    // target.
    const others = parts.filter((part) => recordName(part))
    // Fields are compared as symbols: one that is declared again in the extending interface has a
    // new symbol and is listed there too.
    const inherited = new Set(others.flatMap((part) => checker.getPropertiesOfType(part)))
    const own = checker.getPropertiesOfType(type).filter((field) => !inherited.has(field))
    const optional = own.filter(isOptional).map(({ name }) => name)
    const record = recordOf(
      Object.fromEntries(own.sort(asWritten).map((field) => [field.name, readField(field)])),
      optional,
    )
    const index = checker.getIndexInfoOfType(type, ts.IndexKind.String)?.type
    if (index && !(index.flags & (TypeFlags.Any | TypeFlags.Unknown))) record.additionalProperties = schemaOf(index)
    // `interface B extends A { x: number }` becomes an `allOf` with the reference to `A` and an
    // object that has `x` alone. Without named parts it is the plain object.
    return extended(
      others.map((part) => refTo(recordName(part)!)),
      record,
    )
  }

  /** The checker's own order depends on which file it reads first. */
  function asWritten(one: ts.Symbol, other: ts.Symbol) {
    const [a, b] = [one, other].map(({ declarations }) => declarations?.[0])
    // Fields without a declaration count as position 0, and equal positions fall back to the name,
    // so the order is settled for them too.
    if (!a || !b || a.getSourceFile() === b.getSourceFile())
      return (a?.pos ?? 0) - (b?.pos ?? 0) || (one.name < other.name ? -1 : 1)
    return a.getSourceFile().fileName < b.getSourceFile().fileName ? -1 : 1
  }

  function isOptional(field: ts.Symbol) {
    const type = checker.getTypeOfSymbol(field)
    // The non-nullable type is another object just if null or undefined was removed. The schema
    // itself doesn't show this, so it has to be found here for `required`.
    return !!(field.flags & SymbolFlags.Optional) || checker.getNonNullableType(type) !== type
  }

  function readField(field: ts.Symbol): Schema {
    const [declaration] = field.declarations ?? []
    const value = declaration && ts.isPropertyAssignment(declaration) ? declaration.initializer : undefined
    if (value && ts.isCallExpression(value) && value.expression.getText() === 'JSON.stringify') {
      const contentSchema = schemaOf(checker.getTypeAtLocation(value.arguments[0]))
      // The field is sent as a string; `contentSchema` tells what the JSON in it contains.
      return { type: 'string', contentMediaType: 'application/json', contentSchema }
    }
    // The codes are tried first, since `schemaOf` would list their values instead of naming the
    // list.
    return described(codesOf(field) ?? schemaOf(checker.getTypeOfSymbol(field)), field)
  }

  /** The list `offerTypes` for a field whose type is made of these codes: `(typeof offerTypes)[keyof typeof offerTypes]`. */
  function codesOf(field: ts.Symbol) {
    const [declaration] = field.declarations ?? []
    const written = declaration && ts.isPropertySignature(declaration) ? declaration.type : undefined
    // The name of the list is found in source text alone, so the field must be declared with a
    // plain reference to the alias.
    if (!written || !ts.isTypeReferenceNode(written)) return undefined
    const alias = checker.getTypeAtLocation(written).aliasSymbol?.declarations?.[0].getText()
    const [, codes] = /\(typeof (\w+)\)\[keyof typeof \1\]/.exec(alias ?? '') ?? []
    return codes ? refTo(codes) : undefined
  }

  // Special cases come before general ones: `boolean` is a union to the compiler, and `File`,
  // `Date` and `FormData` are interfaces that would otherwise be read field by field.
  function schemaOf(type: ts.Type): Schema {
    if (type.flags & (TypeFlags.TypeParameter | TypeFlags.IndexedAccess)) {
      const widest = checker.getBaseConstraintOfType(type)
      const bound = widest && widest !== type ? schemaOf(widest) : {}
      // `push` returns the new length, so one less is the index of the new entry: the first
      // parameter becomes "<0>". The same parameter may get several entries; all are resolved, as
      // `given` is keyed by the type.
      return type.flags & TypeFlags.TypeParameter ? { $ref: `<${parameters.push({ type, bound }) - 1}>` } : bound
    }
    // Which fields are picked is known to the caller alone.
    if (type.aliasSymbol?.name === 'Pick' && type.aliasTypeArguments![1].flags & TypeFlags.TypeParameter)
      return schemaOf(type.aliasTypeArguments![0])
    if (type.flags & (TypeFlags.Undefined | TypeFlags.Null | TypeFlags.Void | TypeFlags.Any | TypeFlags.Unknown))
      return {}
    if (type.flags & TypeFlags.BooleanLike) return { type: 'boolean' }
    if (type.isUnion()) return union(type.types.map(schemaOf))
    // A literal is a list of one value, so that `union` can merge several: `0 | 1` becomes one
    // number schema with the values 0 and 1.
    if (type.isStringLiteral() || type.isNumberLiteral()) return oneOfValues([type.value])
    if (type.flags & TypeFlags.NumberLike) return { type: 'number' }
    if (type.flags & TypeFlags.StringLike) return { type: 'string' }
    const sent = sentAs[type.symbol?.name]
    if (sent) return sent
    if (type.symbol?.name === 'FormData') return recordOf({ file: sentAs.File! })
    if (checker.isArrayType(type) || checker.isTupleType(type)) {
      const entries = checker.getTypeArguments(type as ts.TypeReference)
      // The types in a tuple are joined regardless of their positions; an empty tuple gets items
      // of `{}`.
      return { type: 'array', items: union(entries.map(schemaOf)) }
    }
    const name = recordName(type)
    if (name) return refTo(name)
    const record = readRecord(type)
    // `allOf` is tested first because such a record has no `properties` at the top. A record about
    // which nothing is known becomes `{}`, which allows any value.
    return record.allOf || record.additionalProperties || Object.keys(record.properties!).length ? record : {}
  }

  return { schemaOf, named }
}
