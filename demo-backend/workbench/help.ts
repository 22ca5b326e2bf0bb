import { page, pages, whole } from '../actions'
import { menu } from '../menu'
import { textIn } from '../texts'

/** The help site has a page for every entry of the menu, and one sentence for each. */
const entries = menu.flatMap(({ name: group, entries }) =>
  entries.map(({ item }) => ({ path: `${group}/${item.name}`, group, name: item.name })),
)
type Entry = (typeof entries)[number]

const sentence = ({ name, group }: Entry, language: 'zh' | 'en') =>
  textIn(language, '“{}”在左侧菜单的“{}”里，点击即可打开。', textIn(language, name), textIn(language, group))

const sheet = (title: string, body: string) =>
  page(
    `<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${title}</title>` +
      '<style>body{max-width:640px;margin:12vh auto;padding:0 24px;font:16px/1.7 sans-serif;color:#1d2738}' +
      'h2{margin:2em 0 0;font-size:16px}p{margin:0}:target{color:#006ebe}</style>' +
      `<h1>${title}</h1>${body}`,
  )

/** How many pairs of neighbouring characters the question shares with an entry; the entry's own name counts double. */
function likeness(question: string, { name, group }: Entry) {
  const shared = (text: string) => [...text].filter((sign, at) => at && question.includes(text[at - 1] + sign)).length
  return 2 * shared(name) + shared(group)
}

pages({
  'help-search/search'({ args }) {
    const question = String(args.q ?? '')
    const found = entries
      .map((entry) => ({ entry, likeness: likeness(question, entry) }))
      .filter(({ likeness }) => likeness)
      .sort((one, other) => other.likeness - one.likeness)
      .slice(0, 3)
    const results = found.map(({ entry }) => ({
      title: entry.name,
      path: entry.path,
      snippet: sentence(entry, 'zh'),
      reason: '',
    }))
    return whole({ total: results.length, results })
  },

  'help/en/index.html': () =>
    sheet(
      'Help',
      entries
        .map((entry) => {
          const name = textIn('en', entry.name)
          return `<h2 id="${name}">${name}</h2><p>${sentence(entry, 'en')}</p>`
        })
        .join(''),
    ),

  ...Object.fromEntries(
    entries.map((entry) => [`help/zh/${entry.path}.html`, () => sheet(entry.name, `<p>${sentence(entry, 'zh')}</p>`)]),
  ),
})
