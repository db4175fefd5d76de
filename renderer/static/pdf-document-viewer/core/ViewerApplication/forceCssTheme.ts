const ViewerCssTheme = { AUTOMATIC: 0, LIGHT: 1, DARK: 2 } as const

const DARK_MEDIUM = '(prefers-color-scheme: dark)'
const DARK_RULE = /^@media \(prefers-color-scheme: dark\) \{\n\s*([\w\s\-.,:;/\\{}()]+)\n\}$/

/** Makes the sheet light or dark whatever the system's scheme, by dropping or unwrapping its dark rule. */
export function forceCssTheme(theme: number, sheet: CSSStyleSheet | undefined) {
  if (!sheet || (theme !== ViewerCssTheme.LIGHT && theme !== ViewerCssTheme.DARK)) return
  try {
    const rules = [...sheet.cssRules]
    const index = rules.findIndex((rule) => rule instanceof CSSMediaRule && rule.media[0] === DARK_MEDIUM)
    if (index < 0) return
    const body = DARK_RULE.exec(rules[index].cssText)?.[1]
    if (theme === ViewerCssTheme.DARK && !body) return
    // Inserted first: when the browser refuses the body, the rule stays as it was.
    if (theme === ViewerCssTheme.DARK && body) sheet.insertRule(body, index + 1)
    sheet.deleteRule(index)
  } catch {
    // The sheet of another origin cannot be read; the system's scheme then decides.
  }
}
