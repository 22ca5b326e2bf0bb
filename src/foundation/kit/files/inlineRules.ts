/**
 * Spreadsheets, word processors and other people's letters keep their looks in rules; a letter that takes a piece of
 * them along takes the looks, not the rules.
 */
export function inlineRules(page: Document) {
  const rules = [...page.querySelectorAll('style')].flatMap((element) => {
    const sheet = new CSSStyleSheet()
    sheet.replaceSync((element.textContent ?? '').replace(/<!--|-->/g, ''))
    element.remove()
    return [...sheet.cssRules]
  })
  // The last rule wins, so it comes first: what an element has already stays.
  for (const rule of rules.reverse()) {
    if (!(rule instanceof CSSStyleRule) || /^(\*|table|td|tr|col|br)$/.test(rule.selectorText)) continue
    for (const target of page.querySelectorAll<HTMLElement>(rule.selectorText))
      for (const name of rule.style)
        if (!target.style.getPropertyValue(name)) target.style.setProperty(name, rule.style.getPropertyValue(name))
  }
}
