/*
 * Writes calls and the records they reach as blocks of text, calls first, records after, each
 * group sorted by name without regard to case. Kinds, fields and records are written by functions
 * that call one another, and naming a record writes its block as a side effect. So the blocks of
 * all calls must be finished before `recordBlocks` is read. The set `notes` is shared: whichever
 * block is being written owns it.
 */
import type { CallsText, Part, Selection } from '../../demo-backend/callsText'
import type { ServiceCall } from './calls'
import type { CodeList } from './codes'
import { kindJoiner } from './join'
import { kind, type Field, type Kind, type NamedRecord, type RecordKind } from './kinds'

/** Breaks a long line at a space, or within a long list of values; what follows stands further in. */
const wrap = (line: string) =>
  line
    .match(/.{1,116}(?= |$)|.{1,116}(?<=\|)| *\S+/g)!
    .map((part, at) => (at ? '    ' + part.trim() : part.trimEnd()))
    .join('\n')
export const block = (title: string, meaning: string, lines: string[]) =>
  [title + (meaning && '  ' + meaning), ...lines].map(wrap).join('\n')

const byName = (one: string, other: string) => (one.toLowerCase() < other.toLowerCase() ? -1 : 1)

export const codeBlocks = (lists: CodeList[]) =>
  lists.map(({ name, meaning, codes }) => {
    const lines = codes.map((one) => `  ${one.code} ${one.name}` + (one.meaning && ': ' + one.meaning))
    return block(name, meaning, lines)
  })

/**
 * Writes the calls, then each record that they name. `kept` is the text so far: which fields a service may leave out can't be
 * told from the types, which several answers share.
 */
export function callBlocks(calls: ServiceCall[], records: Map<string, NamedRecord>, kept: CallsText) {
  const { allFields, joinSent, joinAnswers } = kindJoiner(records)
  const recordBlocks = new Map<string, string>()
  /** Meanings of the fields in the block that is being written. */
  let notes = new Set<string>()

  function writeKind({ names, record, entries }: Kind, part?: Part): string {
    // `any` says nothing next to a more exact name, so it stays only when it stands alone. Sorting
    // keeps the text the same whatever order the names were found in.
    const known = [...names].filter((name) => name !== 'any' || names.size === 1).sort()
    const kinds = known.map((name) => (records.has(name) ? writeRecord(name, part?.records.get(name)) : name))
    if (record) kinds.push(`{${writeFields(record, part)}}`)
    if (entries) {
      const { size } = entries.names
      // Brackets keep `[]` from binding to the last alternative alone: the names `number` and
      // `text` give `(number|text)[]`, a single `number` gives `number[]`.
      const severalKinds = size + (entries.record ? 1 : 0) + (entries.entries ? 1 : 0) > 1
      const text = writeKind(entries, part?.entries)
      kinds.push((severalKinds ? `(${text})` : text || 'any') + '[]')
    }
    return kinds.join('|')
  }

  function writeFields({ includes, fields }: RecordKind, part?: Part) {
    const own = [...fields].map(([name, field]) => {
      const text = writeKind(field, part?.fields.get(name)) || 'any'
      if (field.meaning) notes.add(`  - ${name}: ${field.meaning}`)
      // Plain text is the unmarked case: a required text field prints as `city`, an optional
      // number as `age?:number`.
      return name + (field.optional && name !== '*' ? '?' : '') + (text === 'text' ? '' : ':' + text)
    })
    return [...includes.map((name) => '...' + writeRecord(name, part?.records.get(name))), ...own].join(' ')
  }

  /** The record's name; its fields stand in a block of their own. */
  function writeRecord(name: string, selection?: Selection) {
    if (!recordBlocks.has(name)) {
      // The empty entry marks the record as begun, so one that contains itself, directly or
      // through others, ends at its name instead of recursing forever.
      recordBlocks.set(name, '')
      const outerNotes = notes
      notes = new Set()
      const record = records.get(name)!
      // The block is written once for all callers, so it takes its part from `kept`; a caller's
      // own selection goes behind the name instead.
      const fields = writeFields(record, kept.records.get(name))
      const without = [...(kept.without.get(name) ?? [])].filter((field) => record.fields.has(field))
      const lines = [
        ...(fields ? ['  has  ' + fields] : []),
        ...notes,
        ...(without.length ? ['  without  ' + without.join(' ')] : []),
      ]
      recordBlocks.set(name, block(name, record.meaning, lines))
      notes = outerNotes
    }
    return name + (selection ? writeSelection(allFields(kind(name)), selection) : '')
  }

  function writeSelection(fields: Map<string, Field>, { named, without }: Selection): string {
    // The order is that of `fields`, names they lack drop out, and `without` wins over `named`.
    // With `id` and `owner` named, `name` within `owner`, and `phone` left out: `{id owner{name}
    // -phone}`.
    const texts = [...fields].flatMap(([name, field]) => {
      const inner = named.get(name)
      if (without.has(name)) return '-' + name
      return named.has(name) ? name + (inner ? writeSelection(allFields(field.entries ?? field), inner) : '') : []
    })
    return texts.length ? `{${texts.join(' ')}}` : ''
  }

  const pathOf = ({ name }: ServiceCall) => name.replace(/^\w+ /, '')
  const blocks = [...calls]
    .sort((one, other) => byName(pathOf(one), pathOf(other)))
    .map(({ name, meaning, asks, sent, answers }) => {
      notes = new Set()
      const sends = writeKind(joinSent(sent))
      const reads = answers.length ? writeKind(joinAnswers(answers), kept.answers.get(name)) : ''
      // A call that asks and sends nothing gets no such line, while one that changes something
      // says `sends  nothing`.
      return block(name, meaning, [
        ...(sends || !asks ? [`  ${asks ? 'asks' : 'sends'}  ${sends || 'nothing'}`] : []),
        ...(reads ? ['  answers  ' + reads] : []),
        ...notes,
      ])
    })
  return [...blocks, ...[...recordBlocks].sort(([one], [other]) => byName(one, other)).map(([, text]) => text)]
}
