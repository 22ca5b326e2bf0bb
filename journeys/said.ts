import { expect, type BrowserContext, type Page } from '@playwright/test'

const heard = new WeakMap<Page, string[]>()

/** Messages pass within seconds, and a busy machine may look too late: they are noted as they come. */
export async function hearMessages(context: BrowserContext) {
  await context.exposeBinding('noteMessage', ({ page }, text: string) => {
    heard.set(page, [...(heard.get(page) ?? []), text])
  })
  await context.addInitScript(() => {
    const known = new WeakMap<Element, string>()
    new MutationObserver(() => {
      for (const message of document.querySelectorAll('.el-message')) {
        // One that comes again only counts up.
        const text = message.textContent
        if (known.get(message) === text) continue
        known.set(message, text)
        void (window as unknown as { noteMessage(text: string): Promise<void> }).noteMessage(text)
      }
    }).observe(document, { subtree: true, childList: true, characterData: true })
  })
}

/** Waits until a page has said this in a passing message. Each message answers one such question. */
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
