import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import type { Cell, Passage, Table } from '../documents/Passage'
import { textOf } from '../documents/Token'
import { isLabel, isPersonCell, isShort } from './isLabel'

const PHONE_OR_PRICE = /\d{7}|\d[.,]\d\d(?!\d)/
/** So many filled rows below each other that could all be heads are a list of short texts. */
const LIST_LENGTH = 3

/**
 * Whether a row names what stands below it: all its cells are labels. The first of a table may also have longer ones, a
 * number (2024年, 元/m3) or a word that could be a person's name (段号); but neither both nor a phone number, a price or
 * a sentence.
 */
export function isHeadRow(cells: readonly Cell[], isFirst: boolean): boolean {
  if (isFirst && !cells.every(({ tokens }) => isShort(tokens))) return false
  const hasNumber = cells.some(({ tokens }) => tokens.some(({ text }) => /\d/.test(text)))
  if (!hasNumber) return isFirst || cells.every(({ tokens }) => tokens.length === 0 || isLabel(tokens))
  return isFirst && !cells.some(({ tokens }) => PHONE_OR_PRICE.test(textOf(tokens)) || isPersonCell(tokens))
}

const isFilled = ({ cells = [] }: Passage) => cells.every(({ tokens }) => tokens.length > 0)

/** The rows of a table that name what stands below them. */
export function findHeads({ rows }: Table): Passage[] {
  const [first, ...others] = rows
  const heads = new Set(others.filter(({ cells = [] }) => isHeadRow(cells, false)))
  const isListed = (row: Passage) => heads.has(row) && isFilled(row)
  for (const block of splitBefore(others, (row, sofar) => !isListed(row) || !isListed(sofar[0]))) {
    if (block.length >= LIST_LENGTH) for (const row of block) heads.delete(row)
  }
  return isHeadRow(first.cells ?? [], others.length > 0) ? [first, ...heads] : [...heads]
}
