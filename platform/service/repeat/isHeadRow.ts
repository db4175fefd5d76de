import type { Cell } from '../documents/Passage'
import { textOf } from '../documents/Token'
import { isLabel, isPersonCell } from './isLabel'

const PHONE_OR_PRICE = /\d{7}|\d[.,]\d\d(?!\d)/

/**
 * Whether a row names what stands below it: all its cells are labels. The first of a table may also have longer ones, a
 * number (2024年, 元/m3) or a word that could be a person's name (段号); but neither both nor a phone number or a price.
 */
export function isHeadRow(cells: readonly Cell[], isFirst: boolean): boolean {
  const hasNumber = cells.some(({ tokens }) => tokens.some(({ text }) => /\d/.test(text)))
  if (!hasNumber) return isFirst || cells.every(({ tokens }) => tokens.length === 0 || isLabel(tokens))
  return isFirst && !cells.some(({ tokens }) => PHONE_OR_PRICE.test(textOf(tokens)) || isPersonCell(tokens))
}
