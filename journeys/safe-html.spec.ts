/*
 * Shows foreign markup in a real browser and checks what it does to the page around it. The page
 * module is built once, opened in each test, and called through the functions that it puts on
 * window. For hostile markup, damage reads the state of the page and the result is compared with
 * untouched, while handlers note requests, dialogs and code that ran. The other tests look at what
 * a letter must keep: its text, links, colours and sizes, and a client that still answers in time.
 */
import { expect, test } from '@playwright/test'
// @ts-expect-error it has no types
import attacks from 'dompurify-fixtures/test/fixtures/expect.js'
import { hostile } from '../demo-backend/seed/hostileMarkup'
import { buildPiece, client, openPiece } from './piece'

/**
 * Markup that keeps the class client-cover would spread a red sheet over the window, and the
 * button would no longer be the topmost element at its own centre.
 */
const bareClient = `<style>.client-cover { position: fixed; inset: 0; background: red }</style>
  <body><button id="marker" style="color: rgb(1, 2, 3)">Client</button><div id="piece"></div></body>`

let code = ''
test.beforeAll(async () => void (code = await buildPiece('safe-html.page.ts')))

/** Changes that the markup has made to the page around it. */
const damage = () => {
  // This function runs in the browser, where the constants of the test file don't exist, so it
  // uses only the document and what it declares itself.
  const marker = document.querySelector<HTMLElement>('#marker')!
  const piece = document.querySelector('#piece')!
  const { x, y, width, height } = marker.getBoundingClientRect()
  // A search with querySelectorAll doesn't enter a shadow root, so the root within the frame is
  // searched on its own. Markup shown within the page has no such frame and adds an empty list.
  const within = [piece, piece.querySelector('.frame > div')?.shadowRoot].flatMap((root) =>
    root ? Array.from(root.querySelectorAll('*')) : [],
  )
  return {
    covered: document.elementFromPoint(x + width / 2, y + height / 2) !== marker,
    recoloured: getComputedStyle(marker).color !== 'rgb(1, 2, 3)',
    forbidden: within
      .filter((element) =>
        element.matches(
          'script, iframe, frame, object, embed, form, input, select, textarea, svg, math, video, audio, link, meta, base',
        ),
      )
      .map((element) => element.localName),
    handlers: within.flatMap((element) => element.getAttributeNames()).filter((name) => name.startsWith('on')),
  }
}

const untouched = { covered: false, recoloured: false, forbidden: [], handlers: [] }

/** Shows the markup on the test page. */
const show = ([way, markup]: string[]) => {
  // A new place for each sample takes the former markup out of the document, so that its remains
  // don't count against the next one.
  const place = Object.assign(document.createElement('div'), { id: 'piece' })
  document.querySelector('#piece')!.replaceWith(place)
  ;(window as any)[way](place, markup)
}

for (const way of ['showWithinPage', 'showApart']) {
  test(`foreign markup stays harmless: ${way}`, async ({ page }) => {
    let asked: string[] = []
    // Markup that manages to call hit leaves its mark in the same list as the requests.
    await page.exposeFunction('hit', () => void asked.push('code ran'))
    await openPiece(page, bareClient, code, (route) => {
      asked.push(route.request().url())
      return route.fulfill({ status: 404, body: '' })
    })
    for (const [name, markup] of Object.entries(hostile)) {
      // The callbacks read the variable when they run, so a new list ties their entries to the
      // markup shown at that time.
      asked = []
      await page.evaluate(show, [way, markup])
      // Requests and handlers may start after the markup is in place, so they get 50 milliseconds
      // to show.
      await page.waitForTimeout(50)
      // A soft check lets the loop go on after a failure, and the name in the compared object
      // tells which sample it was.
      expect.soft({ name, asked, ...(await page.evaluate(damage)) }).toEqual({ name, asked: [], ...untouched })
    }
  })

  test(`known attacks on cleaners come to nothing: ${way}`, async ({ page }) => {
    const asked: string[] = []
    // An open dialog would hold up the page, so it is dismissed once its text is noted.
    page.on('dialog', (dialog) => (asked.push(dialog.message()), dialog.dismiss()))
    await openPiece(page, bareClient, code, (route) => (asked.push(route.request().url()), route.abort()))
    for (const { title, payload } of attacks) {
      await page.evaluate(show, [way, payload])
      expect.soft({ title, asked, ...(await page.evaluate(damage)) }).toEqual({ title, asked: [], ...untouched })
    }
    // The last payloads need time of their own, as no further round of the loop would notice what
    // they do late.
    await page.waitForTimeout(200)
    expect(asked).toEqual([])
  })
}

test('a text within the page keeps its colour and weight alone', async ({ page }) => {
  await openPiece(page, bareClient, code, (route) => route.abort())
  const text = `<em style="color:red;font-size:90px;float:left">PINE</em> &amp; <b class=client-cover>Co</b>
    <a href="https://evil.test"><img src="data:image/gif;base64,x">Ltd</a><p style="font-weight:700">GB</p>`
  await page.evaluate(show, ['showWithinPage', text])
  // Red stays, while size and float go. The class and the picture vanish, and the link and the
  // paragraph leave only their text, so Ltd and GB end up joined. The last semicolon of a style is
  // optional.
  expect(await page.evaluate(() => document.querySelector('#piece')!.innerHTML)).toMatch(
    /^<em style="color: red;?">PINE<\/em> &amp; <b>Co<\/b>\s+LtdGB$/,
  )
})

test('links leave the client, and pictures come when they are asked for', async ({ page }) => {
  const asked: string[] = []
  await openPiece(page, bareClient, code, (route) => {
    asked.push(route.request().url())
    return route.fulfill({ status: 404, body: '' })
  })
  await page.evaluate(() => {
    const opened: string[] = []
    // With open replaced, addresses are noted in a list and no window appears.
    Object.assign(window, { opened, open: (address: string) => opened.push(address) })
    const markup = `<a href="https://shop.test/a?b=1">Shop</a> <a href="mailto:lin@shop.test">Lin</a> <a href="/away">Away</a>
      <a href="tel:+4930">Call</a> <a href="#terms">Terms</a><p id="terms">Terms of payment</p><img src="https://shop.test/logo.png" alt="Logo">`
    ;(window as any).showApart(document.querySelector('#piece'), markup)
  })
  await expect(page.getByText('Call')).toBeVisible()
  await expect(page.getByRole('link', { name: 'Call' })).toHaveCount(0)
  for (const name of ['Shop', 'Lin', 'Away', 'Terms']) await page.getByRole('link', { name }).click()
  await page.getByRole('link', { name: 'Shop' }).click({ button: 'middle' })
  // Shop is there twice, for the left and the middle button. Away, a relative address, and Terms,
  // a place within the letter, add nothing although both were clicked.
  expect(await page.evaluate(() => (window as any).opened)).toEqual([
    'https://shop.test/a?b=1',
    'mailto:lin@shop.test',
    'https://shop.test/a?b=1',
  ])
  expect(page.url()).toBe(client)
  const printed = await page.evaluate(() => {
    const { contentDocument } = document.body.appendChild(document.createElement('iframe'))
    // Cloning copies a shadow root only if it was made clonable. Otherwise the copy would have
    // none, and the text read from it would be undefined.
    contentDocument!.body.append(document.querySelector('#piece')!.cloneNode(true))
    return contentDocument!.querySelector('.frame > div')!.shadowRoot?.textContent
  })
  expect(printed).toContain('Terms of payment')
  expect(page.context().pages()).toHaveLength(1)
  // Up to here no picture may have been asked for. The button then leads to exactly one request.
  expect(asked).toEqual([])
  await page.getByRole('button', { name: '显示图片' }).click()
  await expect.poll(() => asked).toEqual(['https://shop.test/logo.png'])
})

test('a letter looks as on a page of its own', async ({ page }) => {
  const dot = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEKAAEALAAAAAABAAEAAAICTAEAOw=='
  await page.setViewportSize({ width: 600, height: 600 })
  await openPiece(page, '<body style="margin:0"><div id="piece"></div></body>', code, (route) => route.abort())
  // The rules stand between HTML comment marks, and direction and ground come from attributes of
  // html and body, so these forms must all be understood.
  const letter = `<html dir="rtl"><head><style><!--
      p.MsoNormal { font-size: 11pt; color: #1f3864 } a { color: #c00000 }
    --></style></head><body bgcolor="#eef2f5">
    <p class="MsoNormal">Dear <a href="https://a.test">Ms Lin</a></p>
    <p><img id="line" src="${dot}" width="400" height="1"><img id="high" src="${dot}" height="50">
    <img id="wide" src="${dot}" width="1200" height="300"></p>
    <table cellpadding="0"><tr><td id="spacer"><img src="${dot}" width="300" height="1"></td></tr></table></body></html>`
  const looks = await page.evaluate(
    async ([way, markup]) => {
      const piece = document.querySelector('#piece')!
      ;(window as any)[way](piece, markup)
      const { shadowRoot } = piece.querySelector('.frame > div')!
      // A picture with only a height gets its width from its own proportions, which are known once
      // it is decoded.
      await Promise.all(Array.from(shadowRoot!.querySelectorAll('img'), (picture) => picture.decode()))
      const style = (found: string) => getComputedStyle(shadowRoot!.querySelector(found)!)
      const size = (found: string) => {
        const { width, height } = shadowRoot!.querySelector(found)!.getBoundingClientRect()
        return [width, height]
      }
      return {
        text: [style('p').fontSize, style('p').color, style('a').color, style('p').direction],
        ground: getComputedStyle(piece.querySelector('.frame')!).backgroundColor,
        pictures: ['#line', '#high', '#wide', '#spacer'].map(size),
      }
    },
    ['showApart', letter],
  )
  // At 96 pixels to 72 points, 11pt is 14.6667px, and #1f3864 is 31, 56, 100. The wide picture
  // shrinks from 1200 x 300 to the 600 pixels of the window and keeps its proportions at 150. The
  // one in the table must keep its 300 pixels, or layouts built on such spacers would collapse.
  expect(looks).toEqual({
    text: ['14.6667px', 'rgb(31, 56, 100)', 'rgb(192, 0, 0)', 'rtl'],
    ground: 'rgb(238, 242, 245)',
    pictures: [
      [400, 1],
      [50, 50],
      [600, 150],
      [300, 1],
    ],
  })
})

test('a quoted letter keeps the looks that its rules gave it', async ({ page }) => {
  await openPiece(page, bareClient, code, (route) => route.abort())
  const letter = `<head><style>
      #order .price { color: green } .sum, .price { color: red } p { color: blue } td { padding: 7px }
      .mid { text-align: center !important } @media (min-width: 100px) { .price { float: right } }
      @media (max-width: 99px) { .price { float: none } } @media (prefers-color-scheme: light) { .sum { color: black } }
    </style></head><body bgcolor="102030" text="#ffffff">
    <table id="order"><tr><td class="mid" style="text-align: left">Lamp <b class="price">USD 3</b></td></tr></table>
    <p class="sum">USD 6</p><i>Thank you</i><pre>Kind regards</pre></body>`
  await page.evaluate(show, ['showQuoted', letter])
  // Computed styles can be read only in the browser, so the names are handed over as an argument,
  // and the inner names is that copy.
  const looks = (text: string, ...names: string[]) =>
    page
      .getByText(text)
      .evaluate((one, names) => names.map((name) => getComputedStyle(one).getPropertyValue(name)), names)
  // The rule marked important wins over the style attribute, which says left.
  expect(await looks('Lamp', 'text-align', 'padding-top')).toEqual(['center', '7px'])
  // The selector with the id wins over the later red. The float comes from the media rule that
  // fits the window, not from the one for 99 pixels or less.
  expect(await looks('USD 3', 'color', 'float')).toEqual(['rgb(0, 128, 0)', 'right'])
  // A class outranks the later rule for p, so red wins over blue. The black for a light colour
  // scheme isn't taken over.
  expect(await looks('USD 6', 'color')).toEqual(['rgb(255, 0, 0)'])
  expect(await looks('Thank you', 'color')).toEqual(['rgb(255, 255, 255)'])
  // Spaces and line breaks of the letter stay, but long lines may wrap, unlike the usual look of
  // pre.
  expect(await looks('Kind regards', 'white-space-collapse', 'text-wrap-mode')).toEqual(['preserve', 'wrap'])
})

test('no letter holds up the client', async ({ page }) => {
  await openPiece(page, bareClient, code, (route) => route.abort())
  const rule = `<style>${'a, '.repeat(100_000)}a { color: red }</style><a>a</a>`
  // Besides the list of 100,001 selectors, there are 160,000 brackets that never close and 20,000
  // tags without an end. Work that grows with the square of the length would show on these.
  const long = [rule, `<p style='content:"${'URL(R'.repeat(160_000)}"'>a</p>`, '<img trace_id%'.repeat(20_000)]
  const began = Date.now()
  for (const way of ['showApart', 'showQuoted']) for (const markup of long) await page.evaluate(show, [way, markup])
  // Three texts in two ways make six runs, which share the 20 seconds.
  expect(Date.now() - began).toBeLessThan(20_000)
})
