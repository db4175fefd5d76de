import { once } from 'lodash-es'

export type Font = Pick<CSSStyleDeclaration, 'fontStyle' | 'fontWeight' | 'fontSize' | 'fontFamily'>

const toShorthand = ({ fontStyle, fontWeight, fontSize, fontFamily }: Font) =>
  [fontStyle, fontWeight, fontSize, fontFamily].filter(Boolean).join(' ')

const getContext = once(() => document.createElement('canvas').getContext('2d'))

/** In CSS pixels, on one line. */
export function measureTextWidth(text: string, font: Font): number {
  const context = getContext()
  if (!context) throw new Error('The browser gives no canvas to measure text on')
  context.font = toShorthand(font)
  return context.measureText(text).width
}

/** How many lines the box of a new text needs, when it leaves the text so many CSS pixels. */
export function countTextLines(text: string, width: number, font: Font): number {
  const lineHeight = 20
  const paragraph = document.createElement('p')
  paragraph.className = 'proofread-mark-text-content'
  paragraph.textContent = text
  paragraph.style.font = toShorthand(font)
  const box = { position: 'absolute', visibility: 'hidden', width: `${width}px`, height: 'auto', padding: 0, border: 0 }
  Object.assign(paragraph.style, { ...box, lineHeight: `${lineHeight}px` })
  document.body.append(paragraph)
  const lines = Math.round(paragraph.clientHeight / lineHeight)
  paragraph.remove()
  return lines
}
