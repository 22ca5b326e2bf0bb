const names = /(^|[\s>+~(])[a-z]|::/gi
const classes = /[.[]|(?<!:):(?!:|(where|is|not|has)\()/gi

/** The specificity of a selector: ids count most, then classes, attributes and states, then element names. */
function weightOf(selector: string) {
  const count = (kind: RegExp) => selector.replace(/"[^"]*"/g, '').match(kind)?.length ?? 0
  return count(/#/g) * 1e6 + count(classes) * 1e3 + count(names)
}

/** Splits a list of selectors, as each has its own specificity. */
function selectorsOf({ selectorText }: CSSStyleRule) {
  const single = selectorText.match(/(\([^)]*\)|[^,(])+/g) ?? []
  // Hundreds of selectors could take minutes, and no author needs so many.
  return single.length < 100 && single.every((one) => CSS.supports(`selector(${one})`)) ? single : [selectorText]
}

const holds = ({ conditionText }: CSSMediaRule) =>
  // Dark mode and the like are settings of this user, not of the recipient.
  !conditionText.includes('prefers-') && matchMedia(conditionText).matches

const styleRules = (rules: CSSRuleList): CSSStyleRule[] =>
  [...rules].flatMap((rule) => {
    if (rule instanceof CSSMediaRule) return holds(rule) ? styleRules(rule.cssRules) : []
    return rule instanceof CSSStyleRule ? rule : []
  })

/**
 * Writes the style rules of a pasted or quoted document into the `style` of its elements, so that a part of it keeps its looks in a
 * letter. Rules whose selectors match `baggage` are left out.
 */
export function inlineRules(page: Document, baggage?: RegExp) {
  const rules = [...page.querySelectorAll('style')].flatMap((element) => {
    const sheet = new CSSStyleSheet()
    sheet.replaceSync((element.textContent ?? '').replace(/<!--|-->/g, ''))
    element.remove()
    return styleRules(sheet.cssRules)
  })
  // Strongest rules first, as a property that an element already has isn't overwritten.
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
  // Some mail programs ignore `!important` values.
  for (const { style } of page.querySelectorAll<HTMLElement>('[style*="!important"]'))
    style.cssText = style.cssText.replaceAll(' !important', '')
}
