/*
 * Builds a mail from a brief out of fixed sentences, in Chinese if the language is 中文 and
 * otherwise in English. The letter is first a list of lines, from which empty ones are dropped;
 * these are joined as plain text, or escaped and wrapped in paragraphs with the product pictures
 * among them.
 */
import type { MessageTemplate } from '../../src/mail/mail.types'
import { actions, data } from '../actions'
import { escaped } from '../devletters/writing'

actions({
  /** Written in the language that the brief asks for, so untranslated. */
  'AiEmail/QuickGenerate'({ args }) {
    const { target, senderName, language, formatter, description, productInfo = [] } = args as MessageTemplate
    const chinese = language === '中文'
    const named = productInfo.filter(({ productName }) => productName)
    const offers = named.map(({ productName, productTags }) => {
      const merits = productTags.join(chinese ? '、' : ', ')
      const offer = chinese ? `向您推荐我们的${productName}` : `We would like to offer you our ${productName}`
      return `${offer}${merits && (chinese ? `：${merits}` : `: ${merits}`)}${chinese ? '。' : '.'}`
    })
    const lines = chinese
      ? [`${target}，您好：`, description, ...offers, '期待您的回复。', senderName]
      : [`Dear ${target},`, description, ...offers, 'I look forward to your reply.', `Best regards, ${senderName}`]
    const subject = named[0]?.productName || (chinese ? '合作机会' : 'A new supplier for you')
    const written = lines.filter(Boolean)
    if (formatter !== 'html') return data({ subject, content: written.join('\n') })
    const pictures = productInfo.flatMap(({ pics }) => pics.map((url) => `<img src="${escaped(url)}" width="200">`))
    // Only the lines are escaped, since the pictures are markup already, with their urls escaped
    // above. They go in before the last two lines.
    const paragraphs = written.map(escaped).toSpliced(-2, 0, ...pictures)
    return data({ subject, content: `<p>${paragraphs.join('</p><p>')}</p>` })
  },
})
