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
  scoped.type = 'text/css'
  scoped.textContent = [...parsed.cssRules]
    .filter((rule) => rule instanceof CSSStyleRule)
    .map(({ selectorText, style }) => `${prefixSelectors(selectorText, prefix)} { ${style.cssText} ${appendStyle}}\n`)
    .join('')
  container.append(scoped)
  styleElement.remove()
  return scoped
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
