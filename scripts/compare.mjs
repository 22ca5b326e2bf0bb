import { createReadStream, mkdirSync, rmSync } from 'node:fs'
import { cp } from 'node:fs/promises'
import { availableParallelism } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { prepare } from './prepare.mjs'
import { root, run, runPackage, stopWith } from './steps.mjs'

// Plays the same random acts and imports the same odd cells with the demo service of another commit and with that of the work
// tree, and prints what differs.

const git = async (...args) => {
  const { ok, output } = await run('git', args)
  if (!ok) stopWith(output.trim())
  return output.trim()
}

await prepare()
const shared = await run('git', ['merge-base', 'HEAD', '@{upstream}'])
const [named = shared.ok && shared.output.trim(), wanted = ''] = process.argv.slice(2)
if (!named) stopWith('This branch has no remote. Name the commit to compare with: npm run compare -- HEAD~1')
const commit = await git('rev-parse', '--short', `${named}^{commit}`)
const folder = join(root, '.cache', 'compare')
const other = join(folder, 'before')
const player = join('demo-backend', 'compare')

await run('git', ['worktree', 'remove', '--force', other])
rmSync(folder, { recursive: true, force: true })
mkdirSync(folder, { recursive: true })
await git('worktree', 'add', '--force', '--detach', other, commit)
// Both play the acts of the work tree.
rmSync(join(other, player), { recursive: true, force: true })
await cp(join(root, player), join(other, player), { recursive: true })
console.log(`Comparing with ${commit} …`)

const shares = Math.max(1, Math.floor(availableParallelism() / 2))
const fileOf = (version, share) => join(folder, `${version} ${share}.txt`)
async function play(version, cwd, share) {
  const args = [join(player, 'play.ts'), fileOf(version, share), share, shares, wanted].map(String)
  const { ok, output } = await runPackage('tsx', args, { cwd, env: { NODE_OPTIONS: '--max-semi-space-size=64' } })
  if (!ok) stopWith(`${version === 'now' ? 'The work tree' : commit} fails:\n${output.trim()}`)
}
const all = Array.from({ length: shares }, (_, share) => share)
await Promise.all(all.flatMap((share) => [play('before', other, share), play('now', root, share)]))

const short = (value) => {
  const text = value === undefined ? '—' : JSON.stringify(value)
  return text.length > 120 ? text.slice(0, 120) + '…' : text
}
const isSame = (one, other) => JSON.stringify(one) === JSON.stringify(other)
/** The fields in which two rows differ, as [field, before, now]. */
function differences(before, now) {
  const presence = [before, now].map((row) => (row ? 'there' : 'missing'))
  if (presence.includes('missing')) return before || now ? [['', ...presence]] : []
  const fields = new Set([...Object.keys(before), ...Object.keys(now)])
  return [...fields]
    .filter((field) => !isSame(before[field], now[field]))
    .map((field) => [field, before[field], now[field]])
}
/** A row's name is that of its list and its id. */
const nameOf = (key, field) => [key.replace(/ \d*$/, ''), field].filter(Boolean).join(', ')

/** Each kind of difference with its cases. `others`: the differences that were there before in the same series. */
const kinds = new Map()
function report(kind, text, others = 0) {
  if (!kinds.has(kind)) kinds.set(kind, [])
  kinds.get(kind).push({ text, others })
}

/** The rows of a series of acts in both versions, and the differences that were there before the present act. */
let [series, rows, known] = ['', new Map(), new Map()]
function compareAct(part, before, now) {
  if (part !== series) [series, rows, known] = [part, new Map(), new Map()]
  const others = known.size
  for (const key of new Set([...Object.keys(before.changes), ...Object.keys(now.changes)])) {
    const pair = rows.get(key) ?? []
    const next = [before, now].map(({ changes }, at) => (key in changes ? changes[key] : pair[at]))
    rows.set(key, next)
    for (const [field, ...values] of differences(...next)) {
      const place = `${key} ${field}`
      if (isSame(known.get(place), values)) continue
      known.set(place, values)
      report(nameOf(key, field), `after "${now.what}": ${values.map(short).join(' → ')}`, others)
    }
  }
}

/** For each outcome, its cells by the columns in which they have it. */
const outcomes = new Map()
function compareCell(column, ...versions) {
  function tell(outcome, text = '') {
    if (!outcomes.has(outcome)) outcomes.set(outcome, new Map())
    const cells = outcomes.get(outcome)
    cells.set(column, [...(cells.get(column) ?? []), versions[0].what + text])
  }
  // Goods for an order aren't stored: the answer has them.
  const [before, now] = versions.map(({ changes, answer }) =>
    typeof answer?.[0] === 'object' ? { 'answer 1': answer[0] } : changes,
  )
  const [wasTaken, isTaken] = [before, now].map((rows) => Object.keys(rows).length > 0)
  if (wasTaken !== isTaken) return tell(isTaken ? 'was refused, now taken' : 'was taken, now refused')
  const keys = new Set([...Object.keys(before), ...Object.keys(now)])
  const others = [...keys].flatMap((key) =>
    differences(before[key], now[key]).map(([field, ...values]) => [nameOf(key, field), values.map(short).join(' → ')]),
  )
  const answers = versions.map(({ answer }) => answer)
  // A single difference is that of the column, and is the same for many columns.
  if (others.length === 1) tell('stored otherwise', `: ${others[0][1]}`)
  else if (others.length) tell('stored otherwise', `: ${others.map((texts) => texts.join(' ')).join('; ')}`)
  else if (!isSame(...answers)) tell('answered otherwise', `: ${answers.map(short).join(' → ')}`)
}

const lines = (version, share) =>
  createInterface({ input: createReadStream(fileOf(version, share)) })[Symbol.asyncIterator]()
let count = 0
for (const share of all) {
  const [before, now] = [lines('before', share), lines('now', share)]
  for (let pair; (pair = [(await before.next()).value, (await now.next()).value])[1];) {
    const [one, other] = pair.map((line) => JSON.parse(line))
    count++
    if (other.answer === undefined) compareAct(other.part, one, other)
    else compareCell(other.part, one, other)
  }
}
for (const [outcome, columns] of outcomes) {
  // Columns in which the same cells have changed share their lines.
  const alike = new Map()
  for (const [column, cells] of columns) alike.set(cells.join(), [...(alike.get(cells.join()) ?? []), column])
  for (const names of alike.values())
    for (const cell of columns.get(names[0])) report(`${names.join('; ')}: ${outcome}`, cell)
}

for (const [kind, cases] of kinds) {
  // Cases that may follow from other differences come last.
  cases.sort((one, other) => one.others - other.others)
  const texts = [...new Set(cases.map(({ text }) => text))].slice(0, 3)
  console.log(`${cases.length} ${kind} — ${texts.join(' | ')}`)
}
if (!kinds.size) console.log(count ? `No difference after ${count} acts and cells.` : `Nothing is called “${wanted}”.`)
await git('worktree', 'remove', '--force', other)
rmSync(folder, { recursive: true, force: true })
