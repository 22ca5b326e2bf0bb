import { page, pages, rawBody } from '../actions'
import { menu } from '../menu'
import { textIn } from '../texts'
import { helpTexts } from './helpTexts'

/** The help site has a page for every entry of the menu. */
const entries = menu.flatMap(({ name: group, entries }) =>
  entries.map(({ item: { name } }) => ({ path: `${group}/${name}`, name, use: helpTexts[name] ?? '' })),
)

const sheet = (title: string, body: string) =>
  page(
    `<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${title}</title>` +
      '<style>body{max-width:640px;margin:12vh auto;padding:0 24px;font:16px/1.7 sans-serif;color:#1d2738}' +
      'h2{margin:2em 0 0;font-size:16px}p{margin:0}:target{color:#006ebe}</style>' +
      `<h1>${title}</h1>${body}`,
  )

/** Words that most questions contain: they don't count in a search. */
const idle =
  /在哪里|从哪里|怎样|怎么|什么|一个|可以|系统|查看|区别|的|\b(a|about|all|an|and|are|can|do|does|find|for|from|get|have|how|in|into|is|make|many|new|see|that|the|there|to|what|when|where|which|who|with|you|your)\b/gi

/** The search words of a text: pairs of neighbouring Chinese characters, and English words without their endings. */
function partsOf(text: string) {
  const rest = text.toLowerCase().replace(idle, ' ')
  const words = (rest.match(/[a-z]{3,}/g) ?? []).map((word) => word.replace(/ies$/, 'y').replace(/(s|ed|ing)$/, ''))
  const pairs = [...rest].map((sign, at) => sign + rest[at + 1]).filter((pair) => /^\p{Script=Han}{2}$/u.test(pair))
  return new Set([...words, ...pairs])
}

/** The three entries that share most words with a question, in the question's language. Rare words count more. */
function search(question: string) {
  const language = /\p{Script=Han}/u.test(question) ? 'zh' : 'en'
  const found = entries.map(({ path, name, use }) => {
    const [title, snippet] = [name, use].map((text) => textIn(language, text))
    return { result: { title, path, snippet }, about: [partsOf(title), partsOf(snippet)], likeness: 0 }
  })
  for (const part of partsOf(question)) {
    const named = found.filter(({ about }) => about.some((parts) => parts.has(part)))
    for (const entry of named) entry.likeness += (entry.about[0].has(part) ? 2 : 1) / named.length
  }
  return found
    .filter(({ likeness }) => likeness)
    .sort((one, other) => other.likeness - one.likeness)
    .slice(0, 3)
    .map(({ result }) => result)
}

pages({
  'help-search/search'({ args }) {
    const results = search(String(args.q ?? ''))
    return rawBody({ total: results.length, results })
  },

  'help/en/index.html': () =>
    sheet(
      'Help',
      entries
        .map(({ name, use }) => {
          const title = textIn('en', name)
          return `<h2 id="${title}">${title}</h2><p>${textIn('en', use)}</p>`
        })
        .join(''),
    ),

  ...Object.fromEntries(
    entries.map(({ path, name, use }) => [`help/zh/${path}.html`, () => sheet(name, `<p>${use}</p>`)]),
  ),
})
