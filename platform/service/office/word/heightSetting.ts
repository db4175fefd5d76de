import { isUnspaced } from '@platform/pdf-engine/layout/scripts'
import type { Element } from '@xmldom/xmldom'
import { uniq } from 'lodash-es'
import { childOf, descendantsOf } from '../xmlElements'

/** What may leave room above or below a text. */
const TAKES_ROOM = ['br', 'cr', 'drawing', 'pict', 'object', 'tbl']

/**
 * What decides at which height of its row a cell has its text: that of cells with the same setting begins or ends at one height,
 * or has its middle there. Undefined where the cell has more than lines of text.
 */
export function heightSetting(cell: Element): string | undefined {
  const paragraphs = descendantsOf(cell, 'p')
  const isBlank = (paragraph: Element) => !descendantsOf(paragraph, 't').some(({ textContent }) => textContent?.trim())
  if (paragraphs.some(isBlank) || TAKES_ROOM.some((name) => descendantsOf(cell, name).length > 0)) return undefined
  const spacings = uniq(paragraphs.map((own) => ['pStyle', 'spacing'].map((name) => childOf(own, 'pPr', name)).join()))
  if (spacings.length !== 1) return undefined
  // the lines of a Chinese font are higher
  const isChinese = [...(cell.textContent ?? '')].some(isUnspaced)
  return [...spacings, ...['vAlign', 'tcMar'].map((name) => childOf(cell, 'tcPr', name)), isChinese].join()
}
