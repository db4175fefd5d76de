/** Texts are declarations; a record is a rule for a state (":hover", "[data-x]") or for a further class. */
export interface StyleRecord {
  [key: string]: string | number | boolean | StyleRecord
}

/** The shape that an annotation's element paints. */
const SHAPE = '> svg > rect.widget-content'

/** The CSS that gives the rectangles of the annotations matching `selector` this style. */
export function buildStyleSheet(style: StyleRecord, selector: string): string {
  const declarations: string[] = []
  const nested: string[] = []
  const keyframes: string[] = []
  for (const [key, value] of Object.entries(style)) {
    if (typeof value === 'object') nested.push(buildStyleSheet(value, selector + (/^[[:]/.test(key) ? key : `.${key}`)))
    if (typeof value !== 'string') continue
    if (key === '@keyframes') keyframes.push(value)
    else declarations.push(`${key.replace(/[A-Z]/g, '-$&').toLowerCase()}: ${value};`)
  }
  return [`${selector} ${SHAPE} { ${declarations.join(' ')} }`, ...nested, ...keyframes].join('\n')
}
