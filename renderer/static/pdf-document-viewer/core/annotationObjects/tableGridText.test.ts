/*
 * Checks that fromTableGridText answers undefined, and does not throw, for texts that are broken
 * JSON or describe an impossible grid.
 */
import { expect, test } from 'vitest'
import { fromTableGridText } from './tableGridText'

// One inner line makes two rows, so row indexes 0 and 1 are valid and 1e9 is not.
test.each([
  { name: 'no JSON', text: '{' },
  { name: 'no object', text: 'null' },
  { name: 'a line that is no number', text: '{"hLines":["5"],"vLines":[],"spanCellData":[]}' },
  { name: 'lines out of order', text: '{"hLines":[],"vLines":[9,5],"spanCellData":[]}' },
  { name: 'a merged cell outside the grid', text: '{"hLines":[5],"vLines":[],"spanCellData":[[[0,0],[1e9,0]]]}' },
  { name: 'a group that is no list', text: '{"hLines":[5],"vLines":[],"spanCellData":[7]}' },
])('a document whose grid has $name gives none', ({ text }) => {
  expect(fromTableGridText(text)).toBeUndefined()
})
