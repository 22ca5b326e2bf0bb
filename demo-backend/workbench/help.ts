import { page, pages, rawBody } from '../actions'
import { menu } from '../menu'
import { textIn } from '../texts'
import { helpTexts } from './helpTexts'

/** The pages of the help site, one for each menu entry. `use` is the page's text. */
const entries = menu.flatMap(({ name: group, entries }) =>
  entries.map(({ item: { name } }) => ({ path: `${group}/${name}`, name, use: helpTexts[name] ?? '' })),
)

const htmlPage = (title: string, body: string) =>
  page(
    `<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${title}</title>` +
      '<style>body{max-width:640px;margin:12vh auto;padding:0 24px;font:16px/1.7 sans-serif;color:#1d2738}' +
      'h2{margin:2em 0 0;font-size:16px}p{margin:0}:target{color:#006ebe}</style>' +
      `<h1>${title}</h1>${body}`,
  )

/** Words that most questions contain: the search ignores them. */
const stopWords =
  /在哪里|从哪里|怎样|怎么|什么|一个|可以|系统|查看|区别|的|\b(a|about|all|an|and|are|can|do|does|find|for|from|get|have|how|in|into|is|make|many|new|see|that|the|there|to|what|when|where|which|who|with|you|your)\b/gi

/** The search words of a text: pairs of neighbouring Chinese characters, and English words without their endings. */
function searchWords(text: string) {
  const rest = text.toLowerCase().replace(stopWords, ' ')
  const words = (rest.match(/[a-z]{3,}/g) ?? []).map((word) => word.replace(/ies$/, 'y').replace(/(s|ed|ing)$/, ''))
  const pairs = [...rest]
    .map((character, index) => character + rest[index + 1])
    .filter((pair) => /^\p{Script=Han}{2}$/u.test(pair))
  return new Set([...words, ...pairs])
}

/** The three pages that share most words with a question, in the question's language. Rare words count more. */
function search(question: string) {
  const language = /\p{Script=Han}/u.test(question) ? 'zh' : 'en'
  const found = entries.map(({ path, name, use }) => {
    const [title, snippet] = [name, use].map((text) => textIn(language, text))
    return {
      result: { title, path, snippet },
      titleWords: searchWords(title),
      textWords: searchWords(snippet),
      score: 0,
    }
  })
  for (const word of searchWords(question)) {
    const matches = found.filter(({ titleWords, textWords }) => titleWords.has(word) || textWords.has(word))
    for (const match of matches) match.score += (match.titleWords.has(word) ? 2 : 1) / matches.length
  }
  return found
    .filter(({ score }) => score)
    .sort((a, b) => b.score - a.score)
    .slice(0, 3)
    .map(({ result }) => result)
}

pages({
  'help-search/search'({ args }) {
    const results = search(String(args.q ?? ''))
    return rawBody({ total: results.length, results })
  },

  'help/en/index.html': () =>
    htmlPage(
      'Help',
      entries
        .map(({ name, use }) => {
          const title = textIn('en', name)
          return `<h2 id="${title}">${title}</h2><p>${textIn('en', use)}</p>`
        })
        .join(''),
    ),

  ...Object.fromEntries(
    entries.map(({ path, name, use }) => [`help/zh/${path}.html`, () => htmlPage(name, `<p>${use}</p>`)]),
  ),
})
