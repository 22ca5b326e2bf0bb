import { readFileSync } from 'node:fs'

/** What an answer has: a record's fields, a list, names at any depth, or anything (undefined). */
type Shape = { fields?: Record<string, Shape>; list?: Shape; names?: string[] } | undefined

const lines = readFileSync(new URL('agreed.txt', import.meta.url), 'utf8').split('\n')
const entries = lines.filter((line) => line && !line.startsWith('#')).map((line) => line.split('  '))
const shared = new Map(entries.filter(([name]) => name.startsWith('@')).map(([name, fields]) => [name, fields]))

/** Reads to the end of a record or a list; `around` is what "same" means in it. */
function readShape(words: string[], around?: Shape): Shape {
  let shape: Shape = { fields: {} }
  for (let word = words.shift(); word && !/[\]}]/.test(word); word = words.shift()) {
    if (word === 'same') shape = around
    else if (word === '*') shape = { names: words.splice(0) }
    else if (word === '[') return { list: readShape(words) }
    else {
      const opens = /[[{]/.test(words[0]) && words.shift()
      const inside = opens && readShape(words, shape)
      shape!.fields![word] = opens === '[' ? { list: inside || undefined } : inside || undefined
    }
  }
  return shape?.fields && !Object.keys(shape.fields).length ? undefined : shape
}

const answers = entries
  .filter(([name]) => !name.startsWith('@'))
  .map(([name, text = '']) => {
    const [path, argument] = name.split('?')
    const words = text.replace(/@\w+/g, (one) => shared.get(one)!).match(/[[\]{}]|[^\s[\]{}]+/g) ?? []
    return { path: new RegExp(`^${path.replaceAll('*', '[^/]+')}$`, 'i'), argument, shape: readShape(words) }
  })

function cut(value: unknown, shape: Shape): unknown {
  if (!shape || !value || typeof value !== 'object') return value
  if (Array.isArray(value)) return value.map((one) => cut(one, shape.names ? shape : shape.list))
  const kept = Object.entries(value).filter(
    ([name]) => !(shape.fields ?? shape.names) || name in (shape.fields ?? {}) || shape.names?.includes(name),
  )
  return Object.fromEntries(kept.map(([name, one]) => [name, cut(one, shape.names ? shape : shape.fields?.[name])]))
}

/** As others may write it: null for an empty text and a list without entries, ids, yes and no in another type. */
function otherwise(key: string, value: unknown) {
  if (value === '' || (Array.isArray(value) && !value.length)) return null
  if (typeof value === 'number' && /id$/i.test(key)) return String(value)
  const answersYesOrNo = /^(default|is(?!Remind)[A-Z]\w*|\w+AutoApprove|checkPayment)$/.test(key)
  return answersYesOrNo && (value === 0 || value === 1) ? !!value : value
}

/** What narrows no list by itself: further columns, where it was opened, what turns a condition round or is always the same. */
const aside =
  /^(total|cmd|from|(show|with)\w+|\w+Invert|user_role|organization_id|hasProductProfit|isopen|orgid|payType|reveiveTarget|wareid|weiwancheng)$/

/** A request's arguments, and the names of those that nobody has read. */
export function watched(args: Record<string, unknown>) {
  const unread = new Set(Object.keys(args).filter((name) => !aside.test(name)))
  const read = (all: typeof args, name: string) => (unread.delete(name), all[name])
  return { args: new Proxy(args, { get: read }), unread }
}

/**
 * Answers as a service that others have written: with what was agreed, and no more. The client may rely on nothing else, so its
 * tests ask for this (`DEMO_ANSWERS=agreed`).
 */
export function asAgreed(path: string, { args, unread }: ReturnType<typeof watched>, data: unknown): unknown {
  const known = answers.filter((answer) => answer.path.test(path))
  const list = Array.isArray(data) ? data : (data as { list?: unknown[] } | null)?.list
  if (!known.length && typeof list?.[0] === 'object') throw new Error(`agreed.txt doesn't say what ${path} lists`)
  // Whoever only tries the client goes on.
  if (process.env.VITEST && list?.length && 'size' in args && unread.size)
    throw new Error(`The page narrows ${path} by ${[...unread].join(', ')}, which its answer doesn't read`)
  const { shape } =
    known.find(({ argument }) => argument && argument in args) ?? known.find(({ argument }) => !argument) ?? {}
  return JSON.parse(JSON.stringify(cut(data, shape) ?? null, otherwise))
}
