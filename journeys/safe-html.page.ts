import { createApp, h } from 'vue'
import { configure } from '@/foundation/app/config'
import { cleanHtml } from '@/foundation/kit/files/cleanHtml'
import SafeHtml from '@/foundation/kit/files/SafeHtml.vue'
import { quoteBlock } from '@/mail/blocks'

configure({ baseurl: location.origin, osspreview: [] })

/** Shows markup in the two ways of the client: cleaned within the page, and in a frame. */
Object.assign(window, {
  showWithinPage: (place: Element, markup: string) => (place.innerHTML = cleanHtml(markup, { blockPictures: true })),
  showQuoted: (place: Element, html: string) =>
    (place.innerHTML = quoteBlock({ from: '', to: [], cc: [], subject: '', mail_date: 0, html })),
  showApart: (place: Element, html: string) => createApp(() => h(SafeHtml, { html, blockPictures: true })).mount(place),
})
