import { DOCUMENT_ID_PREFIX } from './cleanDocumentHtml'

/**
 * Adds a document's style sheet to the page so that it styles only what lies inside `prefix`, a selector.
 * `appendStyle` ends every rule. At-rules and nested rules are left out: no prefix would confine them.
 */
export function addStyleTagWithPrefix(
  styleElement: Element,
  prefix: string,
  container: Element = document.head,
  appendStyle = '',
): HTMLStyleElement {
  // a sheet that belongs to no document: parsing it applies nothing and fetches nothing
  const parsed = new CSSStyleSheet()
  parsed.replaceSync(styleElement.textContent)

  const scoped = document.createElement('style')
  container.append(scoped)
  styleElement.remove()

  for (const rule of parsed.cssRules) {
    if (!(rule instanceof CSSStyleRule)) continue
    // rule by rule, so that no value can end its own rule and begin another
    const selector = prefixSelectors(rule.selectorText, prefix)
    insertRule(scoped.sheet, `${selector} { ${rule.style.cssText} ${appendStyle} }`)
  }
  return scoped
}

function insertRule(sheet: CSSStyleSheet | null, text: string) {
  try {
    sheet?.insertRule(text, sheet.cssRules.length)
  } catch {
    // as in any style sheet, a rule that doesn't parse is passed over
  }
}

/** Escapes and quoted texts are matched whole, so that the signs in them count for nothing. */
const SELECTOR_SIGNS = /\\.|"(?:\\.|[^"\\])*"|[(),#]/gs

function prefixSelectors(selectorList: string, prefix: string): string {
  let depth = 0
  const prefixed = selectorList.replace(SELECTOR_SIGNS, (sign) => {
    if (sign === '(') depth++
    if (sign === ')') depth--
    if (sign === '#') return `#${DOCUMENT_ID_PREFIX}`
    return sign === ',' && depth === 0 ? `, ${prefix} ` : sign
  })
  return `${prefix} ${prefixed}`
}
