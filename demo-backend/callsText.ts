import { readFileSync } from 'node:fs'

/** The type of a value in an answer or a request. Without fields, records and entries, any value fits. */
export interface Part {
  fields: Map<string, Part>
  /** Named records, and which of their fields. */
  records: Map<string, Selection | undefined>
  entries?: Part
  /** Other kinds: "number", "text", or values as "1" and "asc". */
  kinds: string[]
  optional?: boolean
}
/**
 * The selected fields of a record: the named ones, or all except `without`. A named field can have its own selection.
 */
export interface Selection {
  named: Map<string, Selection | undefined>
  without: Set<string>
}

const isSelected = ({ named, without }: Selection, field: string) =>
  !without.has(field) && (named.has(field) || ![...named.values()].includes(undefined))

function readSelection(words: string[]): Selection {
  const selection: Selection = { named: new Map(), without: new Set() }
  for (let word = words.shift(); word && word !== '}'; word = words.shift()) {
    if (word.startsWith('-')) selection.without.add(word.slice(1))
    else selection.named.set(word, words[0] === '{' && words.shift() ? readSelection(words) : undefined)
  }
  return selection
}

const newPart = (): Part => ({ fields: new Map(), records: new Map(), kinds: [] })

function readFields(words: string[], part: Part) {
  for (let word = words.shift(); word && word !== '}'; word = words.shift()) {
    if (word.startsWith('...'))
      part.records.set(word.slice(3), words[0] === '{' && words.shift() ? readSelection(words) : undefined)
    else {
      const field = words[0] === ':' && words.shift() ? readKind(words) : newPart()
      part.fields.set(word.replace('?', ''), { ...field, optional: /[?*]$/.test(word) })
    }
  }
  return part
}

/** Reads "CompanyRow", "{id:number name}[]", "OfferRow{id type}|text" … up to the next field. */
function readKind(words: string[]): Part {
  const part = newPart()
  do {
    const word = words.shift()!
    let one = newPart()
    if (word === '{') readFields(words, one)
    else if (word === '(') {
      one = readKind(words)
      words.shift()
    } else if (/^[A-Z]/.test(word))
      one.records.set(word, words[0] === '{' && words.shift() ? readSelection(words) : undefined)
    else one.kinds.push(word.replaceAll('"', ''))
    while (words[0] === '[]' && words.shift()) one = { ...newPart(), entries: one }
    for (const [name, field] of one.fields) part.fields.set(name, field)
    for (const [name, selection] of one.records) part.records.set(name, selection)
    part.kinds.push(...one.kinds)
    part.entries ??= one.entries
  } while (words[0] === '|' && words.shift())
  return part
}

const wordsOf = (text = '') => text.match(/"[^"]*"|[-.\w*]+\??|\[\]|[^\s\w]/g) ?? []

export interface CallsText {
  /** The answer of each call by its name ("GET company/getCompany"); undefined if the client reads nothing of it. */
  answers: Map<string, Part | undefined>
  sent: Map<string, Part>
  /** The calls that change nothing. */
  questions: Set<string>
  records: Map<string, Part>
  /** Fields that records of the demo service have and others needn't. */
  without: Map<string, Set<string>>
}

/** Reads `docs/service-calls.txt`, whose head explains how it is written. */
export function readCallsText(file = '../docs/service-calls.txt'): CallsText {
  const read: CallsText = {
    answers: new Map(),
    sent: new Map(),
    questions: new Set(),
    records: new Map(),
    without: new Map(),
  }
  const text = readFileSync(new URL(file, import.meta.url), 'utf8')
  for (const block of text.replace(/\n {4,}/g, ' ').split('\n\n')) {
    const [title, ...lines] = block.split('\n')
    const lineOf = (start: string) => lines.find((line) => line.startsWith(`  ${start} `))?.slice(start.length + 3)
    const [name] = title.split('  ')
    if (/^(GET|POST|DELETE) /.test(name)) {
      const answer = lineOf('answers')
      const sent = lineOf('sends')
      read.sent.set(name, readKind(wordsOf(sent ?? lineOf('asks') ?? 'nothing')))
      if (!sent) read.questions.add(name)
      read.answers.set(name, answer ? readKind(wordsOf(answer)) : undefined)
    } else if (/^[A-Z]\w*$/.test(name)) {
      read.records.set(name, readFields(wordsOf(lineOf('has')), newPart()))
      read.without.set(name, new Set(lineOf('without')?.trim().split(' ')))
    }
  }
  return read
}

/** A record's fields in an answer, each with what the selection leaves of it. */
export function answeredFields(text: CallsText, part: Part, selection?: Selection): Map<string, [Part, Selection?]> {
  const fields = new Map<string, [Part, Selection?]>()
  for (const [name, own] of part.records) {
    const without = text.without.get(name)
    for (const [field, found] of answeredFields(text, text.records.get(name)!, own))
      if (!without?.has(field)) fields.set(field, found)
  }
  for (const [name, field] of part.fields) fields.set(name, [field])
  if (!selection) return fields
  const selected = [...fields].filter(([name]) => isSelected(selection, name))
  return new Map(selected.map(([name, [field, own]]) => [name, [field, selection.named.get(name) ?? own]]))
}

/** A record's fields as the client sends it. */
export const sentFields = (text: CallsText, part: Part): Map<string, Part> =>
  new Map([
    ...[...part.records.keys()].flatMap((name) => [...sentFields(text, text.records.get(name)!)]),
    ...part.fields,
  ])
