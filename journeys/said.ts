import { expect, type BrowserContext, type Page } from '@playwright/test'

const heard = new WeakMap<Page, string[]>()

/** Notes all messages of a page, because a slow test could miss a message that disappears after seconds. */
export async function hearMessages(context: BrowserContext) {
  await context.exposeBinding('noteMessage', ({ page }, text: string) => {
    heard.set(page, [...(heard.get(page) ?? []), text])
  })
  await context.addInitScript(() => {
    const known = new WeakMap<Element, string>()
    new MutationObserver(() => {
      for (const message of document.querySelectorAll('.el-message')) {
        // A repeated message keeps its element and shows a higher count.
        const text = message.textContent
        if (known.get(message) === text) continue
        known.set(message, text)
        void (window as unknown as { noteMessage(text: string): Promise<void> }).noteMessage(text)
      }
    }).observe(document, { subtree: true, childList: true, characterData: true })
  })
}

/** Waits until the page has shown a message with this text. Each message counts only once. */
export const said = (page: Page, text: string) =>
  expect
    .poll(
      () => {
        const messages = heard.get(page) ?? []
        const at = messages.findIndex((message) => message.includes(text))
        if (at < 0) return messages
        messages.splice(at, 1)
        return text
      },
      { message: `the message "${text}"`, timeout: 60_000 },
    )
    .toBe(text)
