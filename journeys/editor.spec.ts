import { expect, test } from '@playwright/test'
import { buildPiece, clientRules, openPiece } from './piece'

const pixel = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw=='

/** As a word processor puts it on the clipboard. */
const pasted = `<html xmlns:w="urn:schemas-microsoft-com:office:word"><head><style>
  p.MsoNormal { margin: 0cm; font-size: 11pt; mso-style-parent: "" } .hot { color: red }</style></head><body><!--StartFragment-->
  <p class=MsoNormal><b>Terms</b> <span class=hot>net 30</span><o:p></o:p></p>
  <p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><span style='mso-list:Ignore'>·<span>&nbsp; </span></span>Packing</p>
  <p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><span style='mso-list:Ignore'>·<span>&nbsp; </span></span>Freight</p>
  <img src="${pixel}"><img src="file:///C:/Temp/clip_image001.png"><img src=x: onerror="parent.hit()"><script>parent.hit()</script>
  <!--EndFragment--></body></html>`

let code = ''
test.beforeAll(async () => void (code = await buildPiece('editor.page.ts')))

test('letters keep their content, take in what is pasted, and store its pictures', async ({ page }) => {
  const stored: string[] = []
  let ran = false
  await page.exposeFunction('hit', () => void (ran = true))
  await openPiece(page, clientRules + '<div id="piece"></div>', code, (route) => {
    const address = route.request().url()
    const headers = { 'access-control-allow-origin': '*', 'access-control-allow-headers': '*' }
    if (address.includes('getOSSPolicyToken')) {
      const grant = { position: 'Ali', host: 'http://store.test', dir: 'letters', policyToken: {} }
      return route.fulfill({ json: { state_code: 1, Data: grant } })
    }
    if (address.startsWith('http://store.test/') && route.request().method() === 'POST') stored.push(address)
    return route.fulfill({ status: 200, headers, body: '' })
  })
  const letter = page.frameLocator('iframe').first()
  const content = (name: string) => page.evaluate((name) => (window as any)[name].value.getContent(), name)

  // Given before the editor stood.
  await expect(letter.getByText('Dear {客户名},')).toBeVisible()
  await expect(letter.locator('.crm-email-sign')).toHaveText('Lin')
  expect(await content('first')).not.toMatch(/onclick|script/)
  await expect.poll(() => content('second')).toBe('<p>second</p>')

  await page.evaluate(() => (window as any).first.value.goStart())
  await page.getByRole('button', { name: '{客户名}' }).first().click()
  expect(await content('first')).toMatch(/^<p>{客户名}Hello! Dear/)

  const paste = (markup: string) =>
    page.evaluate((markup) => {
      const clipboardData = new DataTransfer()
      clipboardData.setData('text/html', markup)
      const init = { clipboardData, bubbles: true, cancelable: true }
      ;(window as any).first.value.editor.editor.dispatchEvent(new ClipboardEvent('paste', init))
    }, markup)

  // One goes on below a table, not in its last cell.
  await paste('<table><tbody><tr><td>12.50</td></tr></tbody></table>')
  await page.evaluate(() => (window as any).first.value.insertContent('below'))
  expect(await content('first')).toMatch(/<\/table><\/div><div>below/)

  // A phrase behind a template keeps its lines together, and one writes on in it.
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
    editor.setContent('')
    editor.goEnd()
  })
  await paste(pasted)
  await expect(letter.getByRole('listitem')).toHaveText(['Packing', 'Freight'])
  await expect(letter.getByText('net 30')).toHaveCSS('color', 'rgb(255, 0, 0)')
  await expect(letter.locator('img')).toHaveAttribute('src', /^http:\/\/store\.test\/letters\/\w+\.gif$/)
  expect(await content('first')).not.toMatch(/mso|file:|script|onerror|<o:/i)
  expect({ stored: stored.length, ran }).toEqual({ stored: 1, ran: false })

  // A quoted letter's pictures that nobody can read don't hold the answer.
  await page.evaluate(() =>
    (window as any).first.value.insertContent(
      '<img src="blob:http://far.test/1"><img src="data:image/png;base64,AAAA">',
    ),
  )
  await expect.poll(() => page.evaluate(() => (window as any).first.value.settled())).toBe(true)
  await expect(letter.locator('img')).toHaveCount(1)

  for (const [control, choices] of Object.entries({ fontsize: 15, font: 25 })) {
    await page.locator(`.jodit-toolbar-button_${control} [aria-haspopup]`).first().click()
    await expect(page.locator('.jodit-popup [role=list] button')).toHaveCount(choices)
    await page.keyboard.press('Escape')
  }

  // Tabs that change places take their editors along.
  await page.evaluate(() => document.querySelector('#piece')!.append(document.querySelector('#piece > .editor')!))
  await expect(page.frameLocator('iframe').last().getByRole('listitem')).toHaveText(['Packing', 'Freight'])
  expect(await content('first')).toContain('net 30')

  // Leaving twice is as good as once.
  await page.evaluate(() => [1, 2].forEach(() => (window as any).first.value.destroyTiny()))
  await expect(page.locator('iframe')).toHaveCount(1)
})
