const names = /(^|[\s>+~(])[a-z]|::/gi
const classes = /[.[]|(?<!:):(?!:|(where|is|not|has)\()/gi

/** Ids go before classes, attributes and states, these before names of elements. */
function weightOf(selector: string) {
  const count = (kind: RegExp) => selector.replace(/"[^"]*"/g, '').match(kind)?.length ?? 0
  return count(/#/g) * 1e6 + count(classes) * 1e3 + count(names)
}

/** Each selector of a list has a weight of its own. */
function selectorsOf({ selectorText }: CSSStyleRule) {
  const single = selectorText.match(/(\([^)]*\)|[^,(])+/g) ?? []
  // Nobody means hundreds, which could take minutes.
  return single.length < 100 && single.every((one) => CSS.supports(`selector(${one})`)) ? single : [selectorText]
}

const holds = ({ conditionText }: CSSMediaRule) =>
  // The reader's taste is not the one of whoever gets the letter.
  !conditionText.includes('prefers-') && matchMedia(conditionText).matches

const styleRules = (rules: CSSRuleList): CSSStyleRule[] =>
  [...rules].flatMap((rule) => {
    if (rule instanceof CSSMediaRule) return holds(rule) ? styleRules(rule.cssRules) : []
    return rule instanceof CSSStyleRule ? rule : []
  })

/**
 * Spreadsheets, word processors and other people's letters keep their looks in rules; a letter that takes a piece of
 * them along takes the looks, not the rules. Those for the selectors of `baggage` are left out.
 */
export function inlineRules(page: Document, baggage?: RegExp) {
  const rules = [...page.querySelectorAll('style')].flatMap((element) => {
    const sheet = new CSSStyleSheet()
    sheet.replaceSync((element.textContent ?? '').replace(/<!--|-->/g, ''))
    element.remove()
    return styleRules(sheet.cssRules)
  })
  // The last of the weightiest wins, so it comes first: what an element has already stays.
  const looks = rules
    .filter(({ selectorText }) => !baggage?.test(selectorText))
    .flatMap((rule) =>
      selectorsOf(rule).map((selector) => ({ selector, style: rule.style, weight: weightOf(selector) })),
    )
    .reverse()
    .sort((one, other) => other.weight - one.weight)
    .map(({ selector, style }) => ({ style, targets: page.querySelectorAll<HTMLElement>(selector) }))
  for (const priority of ['important', ''])
    for (const { style, targets } of looks) {
      const declared = [...style].filter((name) => style.getPropertyPriority(name) === priority)
      for (const target of targets)
        for (const name of declared)
          if (!(priority ? target.style.getPropertyPriority(name) : target.style.getPropertyValue(name)))
            target.style.setProperty(name, style.getPropertyValue(name), priority)
    }
  // Some mail programs skip such values.
  for (const { style } of page.querySelectorAll<HTMLElement>('[style*="!important"]'))
    style.cssText = style.cssText.replaceAll(' !important', '')
}
