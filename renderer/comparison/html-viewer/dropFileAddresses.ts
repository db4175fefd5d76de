/** Whether an attribute or a style holds a "file:" address, however it is escaped. */
function namesFile(text: string): boolean {
  const unescaped = text.replace(/\\(?:([\da-f]{1,6})\s?|(.))/gis, (_, hex?: string, sign = '') =>
    hex ? String.fromCharCode(Number.parseInt(hex, 16)) : sign,
  )
  // addresses are read without their tabs and line ends
  return /(^|[^\w/.-])file:/i.test(unescaped.replace(/[\t\n\r]/g, ''))
}

function cleanDeclarations(style: CSSStyleDeclaration) {
  for (const name of [...style]) if (namesFile(style.getPropertyValue(name))) style.removeProperty(name)
  // a shorthand with a variable in it keeps its value from its parts
  if (namesFile(style.cssText)) style.cssText = ''
}

function cleanSheet(css: string): string {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(css)
  const rules = [...sheet.cssRules].filter((rule) => rule instanceof CSSStyleRule)
  for (const { style } of rules) cleanDeclarations(style)
  return rules.map(({ selectorText, style }) => `${selectorText} { ${style.cssText} }`).join('\n')
}

/** Attributes that load what they name and that the cleaner does not check, or only at their start. */
const LOADING_ATTRIBUTES = [
  'srcset',
  'fill',
  'stroke',
  'filter',
  'mask',
  'clip-path',
  'marker-start',
  'marker-mid',
  'marker-end',
]

/** Drops "file:" addresses, which the desktop window may load: on Windows a host in one gets the user's credentials. */
export function dropFileAddresses(body: HTMLElement, styles: readonly HTMLStyleElement[]): void {
  for (const style of styles) if (namesFile(style.textContent)) style.textContent = cleanSheet(style.textContent)
  for (const element of body.querySelectorAll<HTMLElement | SVGElement>('[style]')) {
    if (!namesFile(element.getAttribute('style') ?? '')) continue
    cleanDeclarations(element.style)
    element.setAttribute('style', element.style.cssText)
  }
  for (const name of LOADING_ATTRIBUTES) {
    for (const element of body.querySelectorAll(`[${name}]`)) {
      if (namesFile(element.getAttribute(name) ?? '')) element.removeAttribute(name)
    }
  }
}
