/*
 * Tests page breaks and the saving of a region in a real browser page that holds only the built
 * script and the markup given here. The script is built once and opened afresh for each test. The
 * first test measures the lines of text after `breakPages`, and the other two read back the files
 * that `saveRegion` downloads.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from '@playwright/test'
import type * as pages from '@/foundation/kit/files/pageBreaks'
import type * as region from '@/foundation/kit/files/saveRegion'
import { buildPiece, openPiece } from './piece'

/**
 * Only types: the functions passed to `evaluate` run in the browser, where these names are
 * properties of `window`.
 */
declare const { breakPages }: typeof pages
declare const { saveRegion }: typeof region

let code: string
test.beforeAll(async () => {
  // The build takes place in this hook, so the hook gets two minutes.
  test.setTimeout(120_000)
  code = await buildPiece('paper.page.ts')
})

/**
 * Height of a page and its margin in pixels. As `page` is taken by the height, the tests call the
 * browser page `tab`.
 */
const [page, margin] = [1000, 20]

test.beforeEach(async ({ page }) => {
  const words = (count: number) => Array.from({ length: count }, (_, index) => `word${index}`).join(' ')
  // Each word becomes a table row; `$&` stands for the matched word.
  const rows = (count: number) => words(count).replace(/\w+/g, '<tr><td>$&</td><td>goods</td></tr>')
  const markup = `<style>body { margin: 0; font: 14px/20px monospace } td { vertical-align: middle }</style>
    <div id="region" style="width: 700px">
      <p>${words(80)}</p>
      <table><thead><tr><th>Item</th><th>Remark</th></tr></thead>
        <tbody>${rows(20)}<tr><td>long</td><td>${words(1200)}</td></tr>${rows(300)}</tbody></table>
    </div>`
  // Requests other than those for the page and its script fail, so the tests depend on no server.
  await openPiece(page, markup, code, (route) => route.abort())
})

test('what is taller than a page runs on, and no line is cut', async ({ page: tab }) => {
  const { cut, pages, changed } = await tab.evaluate(
    ([height, margin]) => {
      const region = document.querySelector<HTMLElement>('#region')!
      const before = region.innerHTML
      // The user has scrolled down before he saves the document.
      scrollTo(0, 6000)
      const undo = breakPages(region, height, margin)
      const range = document.createRange()
      range.selectNodeContents(region)
      // The first page begins one margin above the region.
      const start = region.getBoundingClientRect().top - margin
      // A line is cut if its top and bottom fall on different pages. With pages of 1000, a line
      // from 990 to 1010 gives 0 and 1. Boxes without width hold nothing visible and don't count.
      const onEdge = ({ top, bottom, width }: DOMRect) =>
        width > 0 && Math.floor((top - start) / height) !== Math.floor((bottom - start) / height)
      const texts = document.createTreeWalker(region, NodeFilter.SHOW_TEXT)
      let cut = 0
      while (texts.nextNode()) {
        // A text that wraps gives one rectangle per line, so the lines inside the tall cell are
        // checked one by one.
        range.selectNodeContents(texts.currentNode)
        cut += [...range.getClientRects()].filter(onEdge).length
      }
      // The height has to be read before `undo` takes the breaks out again.
      const pages = region.offsetHeight / height
      undo()
      // Empty `style` attributes may stay behind, as they change nothing. Other markup and the
      // scroll position must be as before.
      return { cut, pages, changed: region.innerHTML.replaceAll(' style=""', '') !== before || scrollY !== 6000 }
    },
    [page, margin],
  )
  expect({ cut, changed }).toEqual({ cut: 0, changed: false })
  expect(pages).toBeGreaterThan(7)
})

test('the last page of a long document is as sharp as the first', async ({ page: tab }) => {
  const [file] = await Promise.all([
    tab.waitForEvent('download'),
    tab.evaluate(() => saveRegion(document.querySelector<HTMLElement>('#region')!, { name: 'offer', form: 'pdf' })),
  ])
  const pdf = readFileSync(await file.path(), 'latin1')
  // Reads the pixel width of each picture in the PDF. The region is 700 wide, so 1400 means double
  // resolution, and the set shows that no page falls below it.
  const widths = [...pdf.matchAll(/\/Subtype \/Image\s+\/Width (\d+)/g)].map(([, width]) => Number(width))
  expect(widths.length).toBeGreaterThan(7)
  expect(new Set(widths)).toEqual(new Set([1400]))
})

test('a region looks in its file as on the window', async ({ page: tab }) => {
  const [file] = await Promise.all([
    tab.waitForEvent('download'),
    tab.evaluate(async () => {
      // A missing part of the content would show a red stripe.
      const green = `<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'><path fill='%23080' d='M0 0h9v9H0'/></svg>`
      // Each stripe is red unless one particular thing survives the saving: a variable from
      // `:root`, a position among siblings, an inherited colour, a media rule, or the content of a
      // field, canvas or image. The region is 100 wide, so the media rules must go by the window's
      // width. The vertical tab and the half surrogate in the first stripe aren't allowed in XML.
      document.body.innerHTML = `<style>
          :root { --right: #080 }
          .around { padding: 30px; color: #080; visibility: hidden }
          .around::before { content: 'above'; display: block; height: 50px }
          .stripe { display: block; box-sizing: border-box; width: 100px; height: 20px; margin: 0; padding: 0; border: 0;
            overflow: hidden; background: red; font: 40px/20px monospace }
          .around .named, .stripe:nth-child(2) { background: var(--right) }
          .inherited { background: currentColor }
          @media (min-width: 600px) { .wide { background: #080 } }
          @media (max-width: 600px) { .named { background: red !important } }
        </style>
        <div class="around"><div id="region" style="width: 100px; margin: 10px auto">
          <div class="stripe named">a\v\ud83d</div><div class="stripe"></div><div class="stripe inherited"></div>
          <div class="stripe wide"></div><input class="stripe" style="color: #080"><canvas class="stripe"></canvas>
          <img class="stripe" src="data:image/svg+xml,${green}" style="object-fit: cover">
        </div></div>`
      // A value set by script isn't in the markup, and neither are the pixels of the canvas, so a
      // plain copy of the elements would lose both.
      document.querySelector('input')!.value = '██████'
      const context = document.querySelector('canvas')!.getContext('2d')!
      context.fillStyle = '#080'
      context.fillRect(0, 0, 999, 999)
      await saveRegion(document.querySelector<HTMLElement>('#region')!, { name: 'stripes', form: 'picture' })
    }),
  ])
  const stripes = await tab.evaluate(
    async (data) => {
      const picture = Object.assign(new Image(), { src: `data:image/jpeg;base64,${data}` })
      await picture.decode()
      const context = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!
      context.drawImage(picture, 0, 0)
      // At double size a stripe is 200 wide and 40 high, so its middle is at x = 100 and y = 20,
      // 60, 100 and so on.
      const colourAt = (_: unknown, stripe: number) => [...context.getImageData(100, stripe * 40 + 20, 1, 1).data]
      // JPEG changes colours slightly, so a range around #080 (0, 136, 0) counts as green.
      // Anything else is reported with its numbers.
      return Array.from({ length: 7 }, colourAt).map(([red, green]) =>
        red < 40 && green > 100 ? 'green' : `${red} ${green}`,
      )
    },
    readFileSync(await file.path(), 'base64'),
  )
  expect(stripes).toEqual(Array.from({ length: 7 }, () => 'green'))
})
