/*
 * The letter editor runs here without the rest of the application, on a small page with two
 * editors that is built once and opened afresh for each test. Faked network answers take the place
 * of the picture store. Most tests go through tables of cases: fill the letter, act by keyboard,
 * mouse or clipboard, type a marker such as "!", and compare the result. The marker shows where
 * the cursor ended up, and a signature behind the text shows whether anything spilled into it.
 */
import { expect, test, type Locator, type Page } from '@playwright/test'
import { buildPiece, clientRules, openPiece } from './piece'

/**
 * An inline picture brings its data along. Of the three pictures in the pasted text below, it is
 * the one that can be stored.
 */
const pixel = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw=='

/** Text that was copied from a word processor. */
const pasted = `<html xmlns:w="urn:schemas-microsoft-com:office:word"><head><style>
  p.MsoNormal { margin: 0cm; font-size: 11pt; mso-style-parent: "" } .hot { color: red }</style></head><body><!--StartFragment-->
  <p class=MsoNormal><b>Terms</b> <span class=hot>net 30</span><o:p></o:p></p>
  <p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><span style='mso-list:Ignore'>·<span>&nbsp; </span></span>Packing</p>
  <p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><span style='mso-list:Ignore'>·<span>&nbsp; </span></span>Freight</p>
  <img src="${pixel}"><img src="file:///C:/Temp/clip_image001.png"><img src=x: onerror="parent.hit()"><script>parent.hit()</script>
  <!--EndFragment--></body></html>`

let code = ''
test.beforeAll(async () => void (code = await buildPiece('editor.page.ts')))

/** Opens the test page. `stored` collects the addresses of stored pictures. */
async function openEditors(page: Page) {
  const stored: string[] = []
  await openPiece(page, clientRules + '<div id="piece"></div>', code, (route) => {
    const address = route.request().url()
    // The store has another origin than the page, so without these headers the browser would keep
    // the answers from the script.
    const headers = { 'access-control-allow-origin': '*', 'access-control-allow-headers': '*' }
    if (address.includes('getOSSPolicyToken')) {
      const grant = { position: 'Ali', host: 'http://store.test', dir: 'letters', policyToken: {} }
      return route.fulfill({ json: { state_code: 1, Data: grant } })
    }
    // Only uploads are collected; a browser's preliminary request to the same address has another
    // method and isn't counted.
    if (address.startsWith('http://store.test/') && route.request().method() === 'POST') stored.push(address)
    return route.fulfill({ status: 200, headers, body: '' })
  })
  return stored
}

/** Pastes into the first editor. */
const paste = (page: Page, data: Record<string, string>, files: [name: string, type: string][] = []) =>
  page.evaluate(
    ([data, files]) => {
      // The clipboard data is put together inside the page, because a `DataTransfer` can't be
      // handed over from the test. Each file contains just "x"; its name and type are what
      // matters.
      const clipboardData = new DataTransfer()
      for (const [type, text] of Object.entries(data)) clipboardData.setData(type, text)
      for (const [name, type] of files) clipboardData.items.add(new File(['x'], name, { type }))
      // A browser doesn't insert anything by itself for an event made by a script, so whatever
      // arrives in the letter was put there by the editor's own handling.
      const event = new ClipboardEvent('paste', { bubbles: true, cancelable: true })
      // As part of its options, Firefox would ignore the data.
      Object.defineProperty(event, 'clipboardData', { value: clipboardData })
      ;(window as any).first.value.editor.editor.dispatchEvent(event)
    },
    [data, files] as const,
  )

test('letters keep their content, take in what is pasted, and store its pictures', async ({ page }) => {
  let ran = false
  // The function must exist before the page opens, since the first content already tries to call
  // it. Pasted markup reaches it through `parent`, and a single call sets `ran`.
  await page.exposeFunction('hit', () => void (ran = true))
  const stored = await openEditors(page)
  const letter = page.frameLocator('iframe').first()
  const content = (name: string) => page.evaluate((name) => (window as any)[name].value.getContent(), name)

  // This text was set before the editor had loaded.
  await expect(letter.getByText('Dear {客户名},')).toBeVisible()
  await expect(letter.locator('.crm-email-sign')).toHaveText('Lin')
  expect(await content('first')).not.toMatch(/onclick|script/)
  // The second editor gets its text when it reports that it is ready, at a moment the test can't
  // know, hence the polling.
  await expect.poll(() => content('second')).toBe('<p>second</p>')

  await page.evaluate(() => (window as any).first.value.goStart())
  await page.getByRole('button', { name: '{客户名}' }).first().click()
  // The variable goes to the very start, in front of "Hello! ", which was typed early, and "Dear",
  // which was set by the page. All three must be there in this order.
  expect(await content('first')).toMatch(/^<p>{客户名}Hello! Dear/)
  // Forms don't take what was typed before the editor had loaded for stored.
  expect(await page.evaluate(() => (window as any).noted.value)).toMatch(/^<p>Dear/)

  // After a table is pasted, the cursor stands below it, not in its last cell.
  await paste(page, { 'text/html': '<table><tbody><tr><td>Price</td><td>12.50</td></tr></tbody></table>' })
  await page.evaluate(() => (window as any).first.value.insertContent('below'))
  expect(await content('first')).toMatch(/<\/table><\/div><div>below/)

  // A phrase that is inserted behind a template stays in one paragraph, with the cursor at its end.
  await page.evaluate(() => {
    const editor = (window as any).first.value
    editor.setContent('<div><br></div><div>Lin</div>')
    editor.goStart()
    editor.insertContent('<p>Dear Emma,</p><p></p>')
    editor.insertContent('Thank you.<br/>See you')
    editor.insertContent(' soon')
  })
  expect(await content('first')).toContain('<p></p><div>Thank you.<br>See you soon</div><div>Lin')

  await page.evaluate(() => {
    const editor = (window as any).first.value
    // An empty letter makes sure that the following checks see nothing but the pasted text.
    editor.setContent('')
    editor.goEnd()
  })
  await paste(page, { 'text/html': pasted })
  // The word processor's points are plain paragraphs with a drawn bullet. They must become real
  // list items, without the bullet in their text.
  await expect(letter.getByRole('listitem')).toHaveText(['Packing', 'Freight'])
  // The colour comes from a class in the pasted head, not from the element itself, so the style
  // rule has to be applied before the head is dropped.
  await expect(letter.getByText('net 30')).toHaveCSS('color', 'rgb(255, 0, 0)')
  // This check also fails if more than one picture is left: the local file and the broken address
  // must be gone, and the inline picture must point to the store.
  await expect(letter.locator('img')).toHaveAttribute('src', /^http:\/\/store\.test\/letters\/\w+\.gif$/)
  expect(await content('first')).not.toMatch(/mso|file:|script|onerror|<o:/i)
  // One upload and no call of `hit`: the handler and the script in the pasted text have not run.
  expect({ stored: stored.length, ran }).toEqual({ stored: 1, ran: false })

  // Pictures of a quoted letter that can't be loaded don't delay the answer.
  await page.evaluate(() =>
    (window as any).first.value.insertContent(
      '<img src="blob:http://far.test/1"><img src="data:image/png;base64,AAAA">',
    ),
  )
  // `settled` has to become true although neither picture can be loaded. Both are then gone, and
  // the stored one remains.
  await expect.poll(() => page.evaluate(() => (window as any).first.value.settled())).toBe(true)
  await expect(letter.locator('img')).toHaveCount(1)

  for (const [control, choices] of Object.entries({ fontsize: 15, font: 25 })) {
    await page.locator(`.jodit-toolbar-button_${control} [aria-haspopup]`).first().click()
    await expect(page.locator('.jodit-popup [role=list] button')).toHaveCount(choices)
    await page.keyboard.press('Escape')
  }

  // Firefox reports the editor's own document only after the editor is ready: the editor stays.
  const iframe = page.locator('iframe').first()
  // An element handle stays tied to this one frame, whereas a locator would also find a
  // replacement. `isConnected` therefore tells whether the editor was rebuilt.
  const before = await iframe.elementHandle()
  await iframe.dispatchEvent('load')
  expect(await before!.evaluate((element) => element.isConnected)).toBe(true)

  // The text is kept when the page moves an editor to another place.
  await page.evaluate(() => document.querySelector('#piece')!.append(document.querySelector('#piece > .editor')!))
  await expect(page.frameLocator('iframe').last().getByRole('listitem')).toHaveText(['Packing', 'Freight'])
  expect(await content('first')).toContain('net 30')

  // Closing an editor twice does no harm.
  await page.evaluate(() => [1, 2].forEach(() => (window as any).first.value.destroyTiny()))
  await expect(page.locator('iframe')).toHaveCount(1)
})

/**
 * The line breaks around the fragment are part of the case: they are no content and must not turn
 * into empty lines.
 */
const word = (inner: string) =>
  `<html xmlns:w="urn:schemas-microsoft-com:office:word"><body>\r\n<!--StartFragment-->\r\n${inner}\r\n<!--EndFragment-->\r\n</body></html>`
/**
 * A list item as a word processor copies it: the marker is ordinary text within a span that is
 * flagged to be ignored.
 */
const point = (marker: string, text: string) =>
  `<p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><span style='mso-list:Ignore'>${marker}<span>&nbsp; </span></span>${text}</p>\r\n`
/**
 * The page can't read this local file. The picture itself comes with the RTF text on the same
 * clipboard.
 */
const picture = '<img src="file:///C:/Temp/msohtmlclip1/01/clip_image001.gif">'
const png = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
/**
 * The digits are broken into lines of 64, so whoever reads the picture has to skip the line
 * breaks.
 */
const code16 = Buffer.from(png, 'base64').toString('hex').replace(/.{64}/g, '$&\r\n')
/**
 * The same picture is given twice, in a newer and an older form, and must still appear once. The
 * number in `bliptag12` isn't part of its data.
 */
const drawn = `{\\*\\shppict{\\pict\\pngblip\\bliptag12\r\n${code16}}}{\\nonshppict{\\pict\\pngblip ${code16}}}`

/**
 * The signature ends every letter that is filled by the cases below. "Lin" as the last line of a
 * result shows that it was left alone.
 */
const signature = '<div class="crm-email-sign">Lin</div>'
/**
 * Turns a letter into one line of text for comparing. It changes the letter itself: pictures
 * become "[picture]" and list items get a number, so a letter with either may be read only once.
 */
const linesOf = (letter: Locator) =>
  letter.evaluate((body: HTMLElement) => {
    for (const image of body.querySelectorAll('img')) image.replaceWith('[picture]')
    for (const item of body.querySelectorAll('li'))
      item.prepend([...item.parentElement!.children].indexOf(item) + 1 + '. ')
    // Blanks around a line break shrink to one "|", so empty lines don't show: "Hello", an empty
    // line and "Emma!" give "Hello|Emma!". Other blanks, such as the tabs between cells, become a
    // single space.
    return body.innerText.replace(/[\s\ufeff]*\n\s*/g, '|').replace(/[^\S\n]+/g, ' ')
  })

test('what comes from other programs keeps its lines, lists and pictures, and one goes on behind it', async ({
  page,
  browserName,
}) => {
  await openEditors(page)
  const letter = page.frameLocator('iframe').first().locator('body')
  await expect(letter.getByText('Dear {客户名},')).toBeVisible()
  // Each case gives the text before, the clipboard and the expected lines. A table with a single
  // cell goes into the line as plain text, "Only 12.50!"; the marker 1、 makes a numbered list,
  // while 一、 stays as text.
  for (const [begun, data, written] of [
    ['', { 'text/html': word('<p class=MsoNormal>Hello</p>\r\n\r\n<p class=MsoNormal>Emma</p>') }, 'Hello|Emma!|Lin'],
    [
      'Dear&nbsp;',
      { 'text/html': word('<p class=MsoNormal>Emma,</p>\r\n<p class=MsoNormal>Hello</p>') },
      'Dear Emma,|Hello!|Lin',
    ],
    [
      'Only&nbsp;',
      { 'text/html': '<table><tr><td>12.50</td></tr></table>', 'text/plain': '12.50\r\n' },
      'Only 12.50!|Lin',
    ],
    ['', { 'text/html': word(point('1、', 'Deposit') + point('2、', 'Balance')) }, '1. Deposit|2. Balance!|Lin'],
    // As Firefox copies list items.
    ['', { 'text/html': '<li>Deposit</li><li>Balance</li>' }, '1. Deposit|2. Balance!|Lin'],
    ['', { 'text/html': word(point('一、', 'Deposit')) }, '一、 Deposit!|Lin'],
    ['<ol><li>a</li></ol>', { 'text/plain': '\r\nb <b>\r\nc' }, '1. a|2. b <b>|3. c!|Lin'],
    [
      '',
      { 'text/html': word(`<p>See ${picture} here</p>`), 'text/rtf': `{\\rtf1 ${drawn}}` },
      'See [picture] here!|Lin',
    ],
  ] as const) {
    // Firefox gives pasted lines a line of their own, also within a list.
    if (browserName === 'firefox' && /Dear Emma|b <b>/.test(written)) continue
    // Text without a tag is wrapped in a line of its own, and an empty one gets a break so that
    // the cursor has a place. The cursor is put into the first element, behind which the paste
    // must go on.
    await page.evaluate(
      (markup) => {
        const { editor, setContent } = (window as any).first.value
        setContent(markup)
        editor.s.focus()
        editor.s.setCursorIn(editor.editor.firstChild)
      },
      (begun.startsWith('<') ? begun : `<div>${begun || '<br>'}</div>`) + signature,
    )
    await paste(page, data)
    // The mark has to land directly behind what was pasted, not in a new line or in the signature.
    await page.keyboard.type('!')
    expect(await linesOf(letter)).toBe(written)
  }

  // Pasted pictures are put into the text; other files are handed to the screen.
  await paste(page, {}, [
    ['offer.pdf', 'application/pdf'],
    ['photo.heic', 'image/heic'],
  ])
  // The HEIC photo takes the way of the other files, although its type says that it is an image.
  await expect.poll(() => page.evaluate(() => (window as any).files)).toEqual(['offer.pdf', 'photo.heic'])
})

/** Fills a signed letter with this markup and selects the part between the brackets. */
const select = (page: Page, markup: string) =>
  page.evaluate((markup) => {
    // Both brackets must occur in the text: without one of them the walk runs out of nodes and
    // fails. An empty pair sets just the cursor.
    const { editor, setContent } = (window as any).first.value
    setContent(markup)
    // The opening bracket is removed before the closing one is looked for, so the second position
    // is already right: "[800]" gives 0 and 3. The two pairs of node and position are flattened
    // into the four arguments of `setBaseAndExtent`.
    const ends = ['[', ']'].flatMap((mark) => {
      const texts = editor.ed.createTreeWalker(editor.editor, NodeFilter.SHOW_TEXT)
      while (!texts.nextNode().data.includes(mark));
      const text: Text = texts.currentNode
      const at = text.data.indexOf(mark)
      text.deleteData(at, 1)
      return [text, at]
    })
    editor.s.focus()
    editor.s.sel.setBaseAndExtent(...ends)
  }, markup + signature)

test('what is copied within a letter arrives as it stood there, and one goes on behind it', async ({
  page,
  browserName,
}) => {
  await openEditors(page)
  const letter = page.frameLocator('iframe').first().locator('body')
  await expect(letter.getByText('Dear {客户名},')).toBeVisible()
  // Each case gives the copied part, the place and the expected lines. A selection that reaches
  // the start of the next line brings its line break along, so "!" stands in a line of its own;
  // one that begins at the end of a line starts with a break, as in "In|March!".
  for (const [copied, place, written] of [
    ['<div>[March</div><div>May</div><div>]Hello</div>', '<div>In[]</div>', 'InMarch|May|!|Lin'],
    ['<div>[March</div><div>May</div><div>]Hello</div>', '<div>[]June</div>', 'March|May|!June|Lin'],
    ['<div>Hello[</div><div>March]</div>', '<div>In[]</div>', 'In|March!|Lin'],
    ['<p>[March<br>May<br>]June</p>', '<div>In[]</div>', 'InMarch|May|!|Lin'],
    ['<div>in[ March ]or</div>', '<div>In[]</div>', 'In March !|Lin'],
    ['<ol><li>[March</li><li>May]</li><li>June</li></ol>', '<div>In[]</div>', 'In|1. March|2. May!|Lin'],
    ['<table><tr><td>[March</td><td>12]</td><td>13</td></tr></table>', '<div>In[]</div>', 'In|March 12|!|Lin'],
  ]) {
    // Firefox gives pasted lines a line of their own.
    if (browserName === 'firefox' && /InMarch|!June/.test(written)) continue
    await select(page, copied)
    await page.keyboard.press('Control+C')
    // Filling the letter anew removes the source, so what is pasted can only come from the
    // clipboard.
    await select(page, place)
    await page.keyboard.press('Control+V')
    await page.keyboard.type('!')
    expect(await linesOf(letter)).toBe(written)
  }

  // The copied text has the same lines as the selection, and no empty ones in between.
  await select(page, '<div>Hello[</div><div>March]</div>')
  await page.keyboard.press('Control+C')
  await select(page, '<div>[]<br></div>')
  await page.keyboard.press('Control+V')
  // The second paste goes on in the line of the first. The break at its end is kept as well, and
  // the mark begins a new line.
  await paste(page, { 'text/html': '<pre>: 800 lanterns\n</pre><br>' })
  await page.keyboard.type('!')
  const content = await page.evaluate(() => (window as any).first.value.getContent())
  if (browserName !== 'firefox')
    expect(content).toBe(`<div><br></div><div><div>March: 800 lanterns</div></div><div>!</div>${signature}`)

  // The editor marks dragged-over cells a moment after the pointer has moved.
  const cellsAreMarked = () =>
    expect
      .poll(() =>
        page.evaluate(
          () => (window as any).first.value.editor.getInstance('Table').getAllSelectedCells().length as number,
        ),
      )
      .toBe(2)
  // Cells that the table tools have marked aren't selected text.
  await select(page, '<table><tr><td>March</td><td>12</td><td>13</td></tr></table><div>In[]</div>')
  // Dragging from the first cell to the second marks two of three. The pasted table must have
  // these two alone, "March 12" without "13".
  await letter.getByText('March').hover()
  await page.mouse.down()
  await letter.getByText('12').hover()
  await cellsAreMarked()
  await page.mouse.up()
  await page.keyboard.press('Control+C')
  await letter.getByText('In', { exact: true }).click()
  // The cursor goes behind "In", outside the table, before anything is pasted.
  await page.keyboard.press('End')
  await page.keyboard.press('Control+V')
  await page.keyboard.type('!')
  expect(await linesOf(letter)).toBe('March 12 13|In|March 12|!|Lin')
  // The editor unmarks all cells when it reports a change, which may still be on its way: the user then drags again.
  await expect(async () => {
    await letter.getByText('13').hover()
    await page.mouse.down()
    // The pasted table has a "12" too; the first one belongs to the original table.
    await letter.getByText('12').first().hover()
    await cellsAreMarked()
    await page.mouse.up()
    await page.keyboard.press('Delete')
    // Only the contents of the marked cells are deleted, while the pasted table below keeps its
    // own.
    expect(await linesOf(letter)).toBe('March|In|March 12|!|Lin')
  }).toPass()
})

test('a letter leaves as it was written, whatever was deleted and taken back meanwhile', async ({ page }) => {
  await openEditors(page)
  await expect(page.frameLocator('iframe').first().getByText('Dear {客户名},')).toBeVisible()
  // Each case gives the letter, the keys, the text typed afterwards and the exact markup. With
  // "$[]", 2.60 is typed, selected back to the start of the line, deleted and taken back; "!" at
  // the end must then give "$2.60!".
  for (const [begun, keys, text, written] of [
    ['<div>[]<br></div>', 'x Backspace Backspace Backspace', 'Dear', '<div>Dear</div>'],
    ['<div>[a</div><div>b]</div>', 'Delete', 'Dear', '<div>Dear</div>'],
    ['<div>a</div><div>[b]</div>', 'Control+X', 'Dear', '<div>a</div><div>Dear</div>'],
    ['<div>We [ship] in March.</div>', 'Backspace', 'sail', '<div>We sail in March.</div>'],
    ['<div>is <b>[800]</b></div>', '9', '0', '<div>is <b>90</b></div>'],
    ['<div>is <b>8[]</b></div>', 'Backspace', '9', '<div>is <b>9</b></div>'],
    ['<div>a<br>[b]</div>', 'c', 'd', '<div>a<br>cd</div>'],
    ['<div>$[]</div>', '2 . 6 0 Shift+Home Delete Control+Z End', '!', '<div>$2.60!</div>'],
    ['<div>a</div><ul><li>[]b</li></ul>', 'Backspace', 'c', '<div>a</div><div>cb</div>'],
    // Behind a picture stands an invisible character.
    [`<div>a<img src="${pixel}">\ufeff[]</div>`, 'b Backspace Backspace', 'c', '<div>ac</div>'],
    ['<div>a [b]</div>', 'Control+B End c Control+Z End', 'd', '<div>a <b>bd</b></div>'],
    ['<div>a[]</div>', 'Control+B b Control+B c Enter Enter', 'd', '<div>a<b>b</b>c</div><div><br></div><div>d</div>'],
  ]) {
    await select(page, begun)
    for (const key of keys.split(' ')) await page.keyboard.press(key)
    await page.keyboard.type(text)
    // The stored markup is compared, not the visible lines, so a leftover empty element or
    // invisible character would fail the case.
    expect(await page.evaluate(() => (window as any).first.value.getContent())).toBe(written + signature)
  }

  // Enter in an empty list item ends the list.
  await select(page, '<div>a[]</div>')
  await page.locator('.jodit-toolbar-button_ul button').first().click()
  // The first Enter adds an item for "b", the second an empty one, and the third ends the list, so
  // "c" stands in an ordinary line.
  for (const key of ['Enter', 'b', 'Enter', 'Enter', 'c']) await page.keyboard.press(key)
  expect(await page.evaluate(() => (window as any).first.value.getContent())).toBe(
    `<ul><li>a</li><li>b</li></ul><div>c</div>${signature}`,
  )

  // A font size that is chosen before typing also applies to the next lines and to their list.
  await select(page, '<div>[]<br></div>')
  await page.locator('.jodit-toolbar-button_fontsize [aria-haspopup]').first().click()
  // The fourth choice is the one that gives 18px in the result.
  await page.locator('.jodit-popup [role=list] button').nth(3).click()
  await page.keyboard.press('a')
  await page.keyboard.press('Enter')
  // The button is pressed in the still empty second line. That line alone becomes a list, and the
  // chosen size must survive the change.
  await page.locator('.jodit-toolbar-button_ul button').first().click()
  await page.keyboard.press('b')
  const large = (text: string) => `<span style="font-size: 18px;">${text}</span>`
  expect(await page.evaluate(() => (window as any).first.value.getContent())).toBe(
    `<div>${large('a')}</div><ul><li>${large('b')}</li></ul>${signature}`,
  )

  // A double click beside the text selects nothing that the next letter would replace.
  const letter = page.frameLocator('iframe').first()
  await select(page, '<div>[]<br></div><div>The price is</div>')
  await letter.locator('div').first().dblclick()
  await page.keyboard.type('Really.')
  // The point lies far to the right of the words, so the double click should leave the cursor at
  // the end of the line.
  await letter.getByText('The price is').dblclick({ position: { x: 200, y: 8 } })
  await page.keyboard.type(' 2.60')
  expect(await linesOf(letter.locator('body'))).toBe('Really.|The price is 2.60|Lin')

  // The blank before a replaced word stays.
  await letter.getByText('The price is').dblclick({ position: { x: 45, y: 8 } })
  await page.getByRole('button', { name: '{客户名}' }).first().click()
  expect(await linesOf(letter.locator('body'))).toBe('Really.|The {客户名} is 2.60|Lin')
})

test('no text is lost where two lines of different kinds are joined', async ({ page }) => {
  await openEditors(page)
  const letter = page.frameLocator('iframe').first().locator('body')
  await expect(letter.getByText('Dear {客户名},')).toBeVisible()
  // The selection runs from within a list item into the line below, which goes on with bold text
  // and a link. What follows the selection must join the item whole.
  const selected = '<ul><li>a [b</li></ul><div>c] <b>d</b> <a href="http://a.test">e</a></div>'
  const variable = () => page.getByRole('button', { name: '{客户名}' }).first().click()
  // Each case gives the letter, the edit and the expected lines, with "!" at the seam. Backspace
  // before "bc" draws that line into the list item above: "1. a!bc".
  for (const [begun, edit, written] of [
    ['<ul><li>a</li></ul><div>[]b<b>c</b></div>', 'Backspace', '1. a!bc|Lin'],
    ['<h1>a[]</h1><blockquote>b<b>c</b><div>d</div></blockquote>', 'Delete', 'a!bc|d|Lin'],
    ['<div>[]<br></div><ul><li>a<b>b</b></li><li>c</li></ul>', 'Delete', '1. !ab|2. c|Lin'],
    ['<div>a[b</div><table><tr><td>c</td><td>d]<b>e</b></td></tr></table>', 'Delete', 'a!|e|Lin'],
    [selected, 'Delete', '1. a ! d e|Lin'],
    [selected, 'x', '1. a x! d e|Lin'],
    [selected, 'Enter', '1. a|2. ! d e|Lin'],
    [selected, variable, '1. a {客户名}! d e|Lin'],
    [selected, () => paste(page, { 'text/plain': 'x' }), '1. a x! d e|Lin'],
    // Within one line, no break is left behind the pasted text.
    ['<div>a <b>[b]</b> c</div>', () => paste(page, { 'text/html': '<b>x</b>' }), 'a x! c|Lin'],
  ] as const) {
    await select(page, begun)
    // An edit is either the name of a key or a function that pastes or presses a button.
    await (typeof edit === 'string' ? page.keyboard.press(edit) : edit())
    await page.keyboard.type('!')
    expect(await linesOf(letter)).toBe(written)
  }
})

test('after a drag out of a table one writes on where the mouse was let go', async ({ page, browserName }) => {
  await openEditors(page)
  const letter = page.frameLocator('iframe').first().locator('body')
  await expect(letter.getByText('Dear {客户名},')).toBeVisible()
  // The exact text keeps "red" from also matching a longer text that contains it.
  const part = (text: string) => letter.getByText(text, { exact: true })
  // While cells are marked, the letter doesn't take the mouse, for which Playwright would wait.
  const force = true
  const table =
    '<table style="width: 100%"><tr><td>red</td><td>4.10</td></tr><tr><td><div>net</div><div>blue</div></td><td>5.20</td></tr></table>'
  // The mouse is pressed on the first text, drawn over the second and let go on the third. "!" is
  // typed after that and "?" after a click on 4.10. In the last case the mouse is let go over the
  // other editor, outside the letter, and "!" stays in the cell where the drag began.
  for (const [from, over, to, written] of [
    ['red', '5.20', part('Regards'), 'Emma,|red 4.10?|net|blue|5.20|Regards!|Lin'],
    ['5.20', 'red', part('Emma,'), 'Emma,!|red 4.10?|net|blue|5.20|Regards|Lin'],
    // Only one cell is marked.
    ['blue', 'blue', part('Regards'), 'Emma,|red 4.10?|net|blue|5.20|Regards!|Lin'],
    ['red', '4.10', page.locator('iframe').nth(1), 'Emma,|red! 4.10?|net|blue|5.20|Regards|Lin'],
  ] as const) {
    await select(page, `<div>Emma,[]</div>${table}<div>Regards</div>`)
    await part(from).hover()
    await page.mouse.down()
    await part(over).hover()
    await to.hover({ force })
    await page.mouse.up()
    // The button is already up, so this move must not go on marking cells or shift the cursor: "!"
    // is still due where the mouse was let go.
    await part('4.10').hover({ force })
    await page.keyboard.type('!')
    // An ordinary click in a cell has to work again after the drag, otherwise "?" would land
    // elsewhere.
    await part('4.10').click({ force })
    await page.keyboard.type('?')
    expect(await linesOf(letter)).toBe(written)
  }

  // One line of a cell is selected, though the mouse is let go beside the table.
  await part('blue').hover()
  await page.mouse.down()
  await part('blue').hover({ position: { x: -8, y: 8 }, force })
  await page.mouse.up()
  await page.keyboard.type('green')
  expect(await linesOf(letter)).toBe('Emma,|red! 4.10?|net|green|5.20|Regards|Lin')

  // A word can be dragged out, too. Playwright's driver for Firefox can't drop it.
  if (browserName !== 'firefox') {
    await part('5.20').dblclick({ position: { x: 8, y: 8 } })
    await part('5.20').dragTo(part('Regards'), { sourcePosition: { x: 8, y: 8 } })
    // After the word is dropped, the mouse moves over the table again. The click must still set
    // the cursor in its cell, which "green?" shows.
    await part('red!').hover()
    await part('green').click({ force })
    await page.keyboard.type('?')
    expect(await linesOf(letter)).toContain('green?')
  }

  // A quoted mail stands in a single cell: text is selected from there to the lines around.
  await select(page, '<div>Emma,[]</div><table><tr><td>We need two samples.</td></tr></table><div>Regards</div>')
  await part('We need two samples.').hover()
  await page.mouse.down()
  // The drag ends near the start of the line above the table, so the selection spans that line. If
  // just the cell were marked, typing would leave "Emma" standing.
  await part('Emma,').hover({ position: { x: 1, y: 8 } })
  await page.mouse.up()
  await page.keyboard.type('!')
  expect(await linesOf(letter)).not.toContain('Emma')
})

test('the columns of a table are drawn wider', async ({ page }) => {
  await openEditors(page)
  const letter = page.frameLocator('iframe').first().locator('body')
  await expect(letter.getByText('Dear {客户名},')).toBeVisible()
  // The table takes the full width, so there is room for the first column to grow at the cost of
  // the second.
  await select(page, '<table style="width: 100%"><tr><td>red</td><td>4.10</td></tr></table><div>[]Regards</div>')
  const [first, second] = [letter.getByText('red'), letter.getByText('4.10')]
  const width = () => first.evaluate((cell: HTMLElement) => cell.offsetWidth)
  const before = await width()
  const handle = page.locator('.jodit-table-resizer')
  // The editor shows the handle a moment after the pointer has moved along the column's edge.
  await expect(async () => {
    // Two positions near the edge between the cells make sure that the pointer really moves, also
    // when the block is repeated. The short wait lets a failed attempt start over soon.
    for (const x of [3, 2]) await second.hover({ position: { x, y: 8 }, force: true })
    await expect(handle).toBeVisible({ timeout: 200 })
  }).toPass()
  await handle.hover()
  await page.mouse.down()
  // The edge is drawn to a point 100 pixels inside the second cell.
  await second.hover({ position: { x: 100, y: 8 }, force: true })
  await page.mouse.up()
  // The column should grow by about 100 pixels; 80 leaves room for borders and rounding.
  expect(await width()).toBeGreaterThan(before + 80)
})
