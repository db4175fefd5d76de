import { once } from 'lodash-es'

export type Font = Pick<CSSStyleDeclaration, 'fontStyle' | 'fontWeight' | 'fontSize' | 'fontFamily'>

const getContext = once(() => document.createElement('canvas').getContext('2d'))

/** In CSS pixels, on one line. */
export function measureTextWidth(text: string, { fontStyle, fontWeight, fontSize, fontFamily }: Font): number {
  const context = getContext()
  if (!context) throw new Error('The browser gives no canvas to measure text on')
  context.font = [fontStyle, fontWeight, fontSize, fontFamily].filter(Boolean).join(' ')
  return context.measureText(text).width
}
