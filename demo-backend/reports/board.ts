/*
 * Stores a board of chart cards for each user and shows it as an HTML page under a link with a
 * random key. The actions work on the board of the logged-in user, while the page finds a board by
 * its key and takes the figures that the board's owner may see. Each card is drawn by `section`,
 * which gets its rows from `boardCharts`. The charts are calculated anew at each request, and the
 * page asks for itself again every 300 seconds.
 */
import { randomBytes } from 'node:crypto'
import { chartKinds, gridArea, type ChartCard } from '../../src/reports/board/cards'
import { actions, data, done, page, pages, type Call } from '../actions'
import { numberFormat } from '../flow/amounts'
import { html } from '../outside'
import { isActiveUser } from '../people'
import { collection, type Row } from '../records'
import { users, type User } from '../seed/organisation'
import { textIn } from '../texts'
import { boardCharts } from './boardCharts'

/**
 * The layout and the link are saved independently, so a board can have cards and no key, or a key
 * and no cards.
 */
interface Board extends Row {
  user_id: number
  /** A JSON list of cards. */
  content?: string
  /** The secret part of the board's link, which shows the board without a login. */
  key?: string
}

export const boards = collection<Board>('chartBoards')
const boardOf = ({ id: user_id }: User) => boards.by('user_id', user_id)[0]
/**
 * Creates the user's board at the first save and changes it later: without a board the id is
 * undefined, and `save` then adds a record. Fields that aren't given stay, so saving a layout
 * keeps the link, and a new link keeps the layout.
 */
const saveBoard = (user: User, fields: Partial<Board>) =>
  boards.save({ id: boardOf(user)?.id, user_id: user.id, ...fields })
const linkTo = (origin: string, key: string) => data(`${origin}/board/${key}`)

actions({
  'user/getChartLayout'({ user }) {
    // A user without a board and a board without a saved layout give the same answer, without
    // data. The check is for undefined, so a layout that was saved as an empty text still comes
    // back as content.
    const { content } = boardOf(user) ?? {}
    return content === undefined ? done() : data({ content })
  },
  'user/saveChartLayout'({ args: { content }, user }) {
    saveBoard(user, { content })
    return done()
  },
  'user/getViewableChartUrl'({ user, origin }) {
    const { key } = boardOf(user) ?? {}
    return key ? linkTo(origin, key) : done()
  },
  'user/createViewableChartUrl'({ user, origin }) {
    // The 32 hexadecimal digits need no escaping in an address. A board holds a single key, so a
    // new one replaces the former, and links with the former key no longer find the board.
    const key = randomBytes(16).toString('hex')
    saveBoard(user, { key })
    return linkTo(origin, key)
  },
})

/**
 * Draws one card, in the language of the viewer but with the figures of the owner. A card whose
 * code isn't in `chartKinds` gives no section, so the other cards of a stored layout still appear.
 */
function section({ code, ...corners }: ChartCard, owner: User, language: Call['language']) {
  const t = (text: string) => textIn(language, text)
  const kind = chartKinds.find((chartKind) => chartKind.code === code)
  if (!kind) return
  const { rows, unit, series = [], period } = boardCharts[kind.code](owner)
  // The value that fills the whole width. Percentages are measured against at least 100, so 40%
  // fills 40% of the width even if it is the largest; a value of 150 stretches the scale to 150.
  // Other charts use their largest value: beside 200, a value of 50 gets 25%. The minimum of 1
  // prevents a division by zero when all values are 0.
  const longest = Math.max(unit === '%' ? 100 : 1, ...rows.flatMap(({ values }) => values))
  const note = [period && t(period), unit].filter(Boolean).join(' · ')
  // The first row's number of values sets the number of figure columns in the grid, so all rows of
  // a chart need equally many. A negative value gets a bar without width, but its figure is still
  // printed.
  return html`<section style="grid-area:${gridArea(corners)}">
    <h2>${t(kind.name)}</h2>
    <small>${note && html`<span>${note}</span>`} ${series.map((name) => html`<i>${t(name)}</i>`)}</small>
    ${
      rows.length
        ? html`<dl style="--values:${rows[0].values.length}">
            ${rows.map(
              ({ name, values }) =>
                html`<dt>${t(name)}</dt>
                  <dd class="bars">
                    ${values.map((value) => html`<b style="width:${(100 * Math.max(0, value)) / longest}%"></b>`)}
                  </dd>
                  ${values.map((value) => html`<dd>${numberFormat.format(value)}</dd>`)}`,
            )}
          </dl>`
        : html`<p>${t('暂无数据')}</p>`
    }
  </section>`
}

pages({
  'board/:key*'({ args, language }) {
    const board = boards.by('key', args.key)[0]
    const owner = users.get(board?.user_id)
    // The content is parsed only for an active owner, so a link stops showing charts when its
    // owner is no longer active. A board that has a link but no saved layout counts as empty.
    const cards: ChartCard[] = isActiveUser(owner?.id) ? JSON.parse(board.content ?? '[]') : []
    const title = textIn(language, '可视化报表')
    // Tells apart the two reasons for a page without cards: the owner is active but has no charts
    // yet, or the link leads to no active owner.
    const empty = textIn(language, isActiveUser(owner?.id) ? '还没有图表' : '链接已失效')
    // The cards lie on a grid of 12 by 12 cells that fills the window; up to a width of 700 pixels
    // they stand below each other instead. `owner!` holds because there are cards only if an
    // active owner was found.
    const { text } = html`<!doctype html>
      <html lang="${language}">
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width" />
        <meta http-equiv="refresh" content="300" />
        <title>${title}</title>
        <style>
          body {
            display: grid;
            grid-template: repeat(12, minmax(0, 1fr)) / repeat(12, minmax(0, 1fr));
            gap: 8px;
            box-sizing: border-box;
            height: 100vh;
            margin: 0;
            padding: 8px;
            background: #f3f5f9;
            color: #1d2738;
            font:
              clamp(12px, 0.85vw, 20px) / 1.4 system-ui,
              sans-serif;
          }
          section {
            display: flex;
            flex-direction: column;
            padding: 0.8em 1em;
            overflow: hidden;
            border-radius: 8px;
            background: #fff;
          }
          h2 {
            margin: 0;
            font-size: 1.15em;
          }
          small {
            display: flex;
            flex-wrap: wrap;
            gap: 0 1em;
            color: #5f6b7c;
          }
          i {
            font-style: normal;
          }
          i::before {
            display: inline-block;
            width: 0.7em;
            height: 0.7em;
            margin-right: 0.4em;
            background: #006ebe;
            content: '';
          }
          i + i::before,
          b + b {
            background: #9bcfc7;
          }
          /* The bars share the card's height; if there are too many, they scroll. */
          dl {
            display: grid;
            flex: 1;
            grid-template-columns: auto 1fr repeat(var(--values), auto);
            grid-auto-rows: minmax(1.4em, 3em);
            gap: 0 0.8em;
            align-content: space-evenly;
            align-items: center;
            min-height: 0;
            margin: 0.5em 0 0;
            overflow: auto;
          }
          dd {
            margin: 0;
            font-variant-numeric: tabular-nums;
            text-align: end;
          }
          .bars {
            display: flex;
            flex-direction: column;
            height: 76%;
          }
          b {
            flex: 1;
            background: #006ebe;
          }
          p {
            grid-area: 1 / 1 / -1 / -1;
            margin: auto;
            color: #5f6b7c;
            font-size: 1.2em;
          }
          @media (max-width: 700px) {
            body {
              display: block;
              height: auto;
            }
            section {
              margin-bottom: 8px;
            }
          }
        </style>
        ${cards.length ? cards.map((card) => section(card, owner!, language)) : html`<p>${empty}</p>`}
      </html>`
    return page(text)
  },
})
