/*
 * Turns the types that the checker has resolved into plain descriptions. `kindOf` describes one
 * type and calls itself for entries, fields and members of unions; a type with a name comes out as
 * this name, while its fields go to `records` through `recordName` and `readRecord`. So `records`
 * fills up as `kindOf` is called, and a caller has to read the types first and look up the names
 * afterwards. `either` and `mergeFields` call each other to join descriptions at any depth. Type
 * parameters stay as placeholders until `withParameters` puts in what a call gives.
 */
import ts from 'typescript'
import { textOf } from './page'

const { SymbolFlags, TypeFlags } = ts

/** The type of a value: `names` has simple types ("number", "0") and named records, `record` is one without a name. */
export interface Kind {
  /**
   * Empty for a value that is nothing but null or undefined, and for a plain array or unnamed
   * record. `0 | 1 | null` gives "0" and "1".
   */
  names: Set<string>
  record?: RecordKind
  /**
   * What an array holds. It can stand beside `names`: `string | number[]` has the name "text" and
   * entries with the name "number".
   */
  entries?: Kind
  /** A type parameter of a generic function: the caller sets it, within a bound. */
  parameter?: { type: ts.Type; bound: Kind }
}
export interface RecordKind {
  /** Named records, all of whose fields it has. */
  includes: string[]
  /**
   * The record's own fields, without those of `includes`. The key "*" stands for all further keys
   * of an index signature.
   */
  fields: Map<string, Field>
}
export interface Field extends Kind {
  /**
   * Also true if the type admits null or undefined, which `names` doesn't show.
   */
  optional: boolean
  meaning: string
}
export interface NamedRecord extends RecordKind {
  meaning: string
}

export const kind = (...names: string[]): Kind => ({ names: new Set(names) })
export const recordKind = (fields: Iterable<[string, Field]>, includes: string[] = []): Kind => ({
  ...kind(),
  record: { includes, fields: new Map(fields) },
})

/** The fields of several records in one; those that some don't have are optional. */
export function mergeFields(records: Map<string, Field>[]): Map<string, Field> {
  // A set keeps the order of first appearance, so the fields stay in the order of the first record
  // that has them.
  const names = new Set(records.flatMap((fields) => [...fields.keys()]))
  const merged = [...names].map((name): [string, Field] => {
    // A record without the field adds nothing here, so the length of `found` tells how many have
    // it.
    const found = records.flatMap((fields) => fields.get(name) ?? [])
    // Of `{ a, b }` and `{ a }`, `a` is found twice in two records and keeps its own state, while
    // `b` is found once and becomes optional.
    const optional = found.length < records.length || found.some((field) => field.optional)
    const meaning = found.find((field) => field.meaning)?.meaning ?? ''
    // `either` returns neither `optional` nor `meaning`, so both are set after the reduction. The
    // empty kind to start with changes nothing in the result.
    return [name, { ...found.reduce(either, kind()), optional, meaning }]
  })
  return new Map(merged)
}

/** The union of two types. */
export function either(one: Kind, other: Kind): Kind {
  // With a record on one side alone, `mergeFields` gets a single one, and its required fields stay
  // required.
  const records = [one.record, other.record].filter((record) => !!record)
  const includes = [...new Set(records.flatMap((record) => record.includes))]
  return {
    names: new Set([...one.names, ...other.names]),
    record: records.length ? { includes, fields: mergeFields(records.map(({ fields }) => fields)) } : undefined,
    entries: one.entries && other.entries ? either(one.entries, other.entries) : (one.entries ?? other.entries),
    parameter: one.parameter ?? other.parameter,
  }
}

/** Replaces type parameters by the types that a caller gives, or else by their bounds. */
export function withParameters(one: Kind, given?: Map<ts.Type, Kind>): Kind {
  const { names, record, entries, parameter } = one
  // The replaced parts overwrite those of the field, also with an undefined `parameter`, so no
  // replaced placeholder survives; `optional` and `meaning` come from the field itself.
  const fields = [...(record?.fields ?? [])].map(([name, field]): [string, Field] => [
    name,
    { ...field, ...withParameters(field, given) },
  ])
  // Leaves out the parameter, which must not get into the union with the type that replaces it.
  const known: Kind = {
    names,
    record: record && { ...record, fields: new Map(fields) },
    entries: entries && withParameters(entries, given),
  }
  // If `given` lacks the parameter, it stays in place for a later call; the bound is used just
  // where no map is passed at all. With T given as number, an empty kind becomes one with the name
  // "number".
  const wanted = parameter && (given ? given.get(parameter.type) : parameter.bound)
  return wanted ? either(known, wanted) : { ...known, parameter }
}

/** These are sent as something else. */
const sentAs = new Map([
  ['File', 'file'],
  ['Blob', 'file'],
  ['Date', 'text'],
])

/** Describes types. `records` holds those with a name that have been described. */
export function typeReader(checker: ts.TypeChecker) {
  const records = new Map<string, NamedRecord>()
  // Keyed by symbol, not by name: two modules may each declare an `Offer`, and these must remain
  // two records.
  const recordNames = new Map<ts.Symbol, string>()

  const commentOn = (symbol: ts.Symbol) => textOf(symbol.getDocumentationComment(checker))

  /** An interface's or alias's name, unless it stands for many types; the second record of a name gets a number. */
  function recordName(type: ts.Type) {
    // Such a type gets no name because its fields differ with the arguments; `kindOf` then
    // describes it in place.
    const isGeneric = type.aliasTypeArguments ?? checker.getTypeArguments(type as ts.TypeReference).length
    // The alias wins over the interface behind it. Classes and object literals without an alias
    // have no name.
    const symbol = type.aliasSymbol ?? (type.symbol?.flags & SymbolFlags.Interface ? type.symbol : undefined)
    if (!symbol || isGeneric) return undefined
    const known = recordNames.get(symbol)
    if (known) return known
    let name = symbol.name
    // If "Offer" is taken, the next one becomes "Offer2", then "Offer3".
    for (let number = 2; records.has(name); number++) name = symbol.name + number
    recordNames.set(symbol, name)
    // The record is registered before its fields are read. A type that refers to itself, such as a
    // tree, then finds its name in `recordNames` instead of being read without end.
    // `Object.assign` fills this same object later.
    const record: NamedRecord = { meaning: commentOn(symbol), includes: [], fields: new Map() }
    records.set(name, record)
    Object.assign(record, readRecord(type))
    return name
  }

  function readRecord(type: ts.Type): RecordKind {
    const parts = type.isIntersection() ? type.types : type.isClassOrInterface() ? checker.getBaseTypes(type) : []
    // `recordName` also reads and registers each part that has a name. Parts without one, such as
    // generic bases, leave their fields to `own`.
    const named = parts.filter((part) => recordName(part))
    // Holds symbols, not names, so a field that an interface declares anew counts as its own.
    const inherited = new Set(named.flatMap((part) => checker.getPropertiesOfType(part)))
    const own = checker.getPropertiesOfType(type).filter((field) => !inherited.has(field))
    const fields = own.sort(asWritten).map(readField)
    // An index signature of `any` or `unknown` would say nothing about the values, so it is left
    // out.
    const others = checker.getIndexInfoOfType(type, ts.IndexKind.String)?.type
    if (others && !(others.flags & (TypeFlags.Any | TypeFlags.Unknown)))
      fields.push(['*', { ...kindOf(others), optional: true, meaning: '' }])
    return { includes: named.map((part) => recordName(part)!), fields: new Map(fields) }
  }

  /** The checker's own order depends on which file it reads first. */
  function asWritten(one: ts.Symbol, other: ts.Symbol) {
    const [a, b] = [one, other].map(({ declarations }) => declarations?.[0])
    // Positions can be compared within one file alone; fields from different files are ordered by
    // file name. The name decides between equal positions.
    if (!a || !b || a.getSourceFile() === b.getSourceFile())
      return (a?.pos ?? 0) - (b?.pos ?? 0) || (one.name < other.name ? -1 : 1)
    return a.getSourceFile().fileName < b.getSourceFile().fileName ? -1 : 1
  }

  function readField(field: ts.Symbol): [string, Field] {
    const [declaration] = field.declarations ?? []
    const value = declaration && ts.isPropertyAssignment(declaration) ? declaration.initializer : undefined
    // To the checker this is just a string, so the type of the argument is read, to tell what the
    // text contains.
    if (value && ts.isCallExpression(value) && value.expression.getText() === 'JSON.stringify')
      return [
        field.name,
        { ...kindOf(checker.getTypeAtLocation(value.arguments[0])), optional: false, meaning: 'As JSON.' },
      ]
    const type = checker.getTypeOfSymbol(field)
    // `getNonNullableType` returns the very same type if there is no null or undefined to remove,
    // so a different one means that the value may be missing.
    const optional = !!(field.flags & SymbolFlags.Optional) || checker.getNonNullableType(type) !== type
    return [field.name, { ...(codesOf(field) ?? kindOf(type)), optional, meaning: commentOn(field) }]
  }

  /** "offerTypes" for a field whose type is made of these codes: `(typeof offerTypes)[keyof typeof offerTypes]`. */
  function codesOf(field: ts.Symbol) {
    const [declaration] = field.declarations ?? []
    const written = declaration && ts.isPropertySignature(declaration) ? declaration.type : undefined
    // Anything but a plain reference, such as `OfferType | null`, is left to `kindOf`.
    if (!written || !ts.isTypeReferenceNode(written)) return undefined
    const alias = checker.getTypeAtLocation(written).aliasSymbol?.declarations?.[0].getText()
    // `\1` demands the same list in both places. Without an alias or a match, `codes` is
    // undefined.
    const [, codes] = /\(typeof (\w+)\)\[keyof typeof \1\]/.exec(alias ?? '') ?? []
    return codes ? kind(codes) : undefined
  }

  // The order of the checks matters. `boolean` is itself a union of true and false, so it comes
  // before unions; files, dates and forms are interfaces, so they come before `recordName`, which
  // would register them as records.
  function kindOf(type: ts.Type): Kind {
    if (type.flags & (TypeFlags.TypeParameter | TypeFlags.IndexedAccess)) {
      const widest = checker.getBaseConstraintOfType(type)
      // A constraint that is the type itself would lead to endless recursion.
      const bound = widest && widest !== type ? kindOf(widest) : kind('any')
      return type.flags & TypeFlags.TypeParameter ? { ...kind(), parameter: { type, bound } } : bound
    }
    // Which fields are picked is known to the caller alone.
    if (type.aliasSymbol?.name === 'Pick' && type.aliasTypeArguments![1].flags & TypeFlags.TypeParameter)
      return kindOf(type.aliasTypeArguments![0])
    // An empty kind adds nothing to a union: `string | null` is just "text". Whether a field may
    // be null is kept in `optional`.
    if (type.flags & (TypeFlags.Undefined | TypeFlags.Null | TypeFlags.Void)) return kind()
    if (type.flags & (TypeFlags.Any | TypeFlags.Unknown)) return kind('any')
    if (type.flags & TypeFlags.BooleanLike) return kind('boolean')
    if (type.isUnion()) return type.types.map(kindOf).reduce(either)
    // The quotes tell the value "text" from the simple type `text` and from the names of records.
    if (type.isStringLiteral()) return kind(`"${type.value}"`)
    if (type.isNumberLiteral()) return kind(String(type.value))
    if (type.flags & TypeFlags.NumberLike) return kind('number')
    if (type.flags & TypeFlags.StringLike) return kind('text')
    const sent = sentAs.get(type.symbol?.name)
    if (sent) return kind(sent)
    if (type.symbol?.name === 'FormData')
      return recordKind([['file', { ...kind('file'), optional: false, meaning: '' }]])
    // An array has type arguments and thus no name; without this step its methods would be read as
    // fields. The entries of a tuple are joined into one kind, and an empty tuple gets an empty
    // one.
    if (checker.isArrayType(type) || checker.isTupleType(type)) {
      const entries = checker.getTypeArguments(type as ts.TypeReference)
      return { ...kind(), entries: entries.map(kindOf).reduce(either, kind()) }
    }
    const name = recordName(type)
    if (name) return kind(name)
    const record = readRecord(type)
    // An object type of which nothing is known counts as "any".
    return record.fields.size || record.includes.length ? { ...kind(), record } : kind('any')
  }

  return { kindOf, records }
}
