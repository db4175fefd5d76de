import { memoize } from 'lodash-es'
import { OBJECT_TYPE, type PageObject } from '../../documents/pageObjects'
import type { Pdfium } from '../../Pdfium'
import { BOLD_WEIGHT, weightOf } from '../fontWeight'

/** A program that has no bold characters in a font thickens them by their outline. */
const FILLED_AND_OUTLINED = 2
/** 黑体, in which Chinese headings are set. It has one weight, whatever the file says of that. */
const HEAVY_TYPE = /hei(?!sei)|黑体/i

/** When the bold texts of a page are painted, counted in its objects. */
export function findBoldTexts({ api, raw, heap }: Pdfium, objects: readonly PageObject[]): Set<number> {
  const isBold = memoize((font: number) => {
    const readName = (encoding: 'utf-8' | 'gbk') =>
      heap.ask((buffer, size) => api.FPDFFont_GetBaseFontName(font, buffer, size), encoding)
    // Chinese programs write font names in their own code page
    const names = readName('utf-8') + readName('gbk')
    return HEAVY_TYPE.test(names) || weightOf(names, api.FPDFFont_GetWeight(font)) >= BOLD_WEIGHT
  })
  const turns = new Set<number>()
  for (const [turn, { handle, type }] of objects.entries()) {
    if (type !== OBJECT_TYPE.text) continue
    const isOutlined = raw.FPDFTextObj_GetTextRenderMode(handle) === FILLED_AND_OUTLINED
    if (isOutlined || isBold(raw.FPDFTextObj_GetFont(handle))) turns.add(turn)
  }
  return turns
}
