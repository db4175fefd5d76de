import type { OcrChar, PredictionBlock } from '@/session/api/compareResults'
import { SOFT_HYPHEN } from '../documents/Token'
import { boxAt, type DocumentText, PICTURE, type Stretch } from './DocumentText'

/** The characters of a stretch as they are printed. */
export function charsIn(document: DocumentText, { from, to }: Stretch): OcrChar[] {
  return Array.from(document.text.slice(from, to).matchAll(/./gsu))
    .filter(([text]) => text !== PICTURE)
    .map(({ 0: text, index }) => ({ text: text === SOFT_HYPHEN ? '-' : text, box: boxAt(document, from + index) }))
}

/** The blocks of a page, counted from 0, in the order in which they are read. */
export function pageBlocks(document: DocumentText, wanted: number): PredictionBlock[] {
  const blocks = document.blocks.flatMap(({ from, to, rows, ...block }, index): PredictionBlock[] => {
    if (block.page !== wanted) return []
    if (!rows) return [{ ...block, index, chars: charsIn(document, { from, to }) }]
    const cells = rows.flatMap((row, y) => row.map((cell, x) => [`${y}_${x}`, { chars: charsIn(document, cell) }]))
    return [{ ...block, index, cells: Object.fromEntries(cells) }]
  })
  return blocks.sort((a, b) => readingRank(a) - readingRank(b))
}

/** A block's rank on its page: headers come before the body and footers after it, though the text ends with both. */
export const readingRank = ({ type }: { type: string }) =>
  Number(type === 'page_footer') - Number(type === 'page_header')
