import { expect, test } from 'vitest'
import { addRow } from '../documents/Passage'
import { tokenizeNode } from '../documents/tokenize'
import { describeChanges } from './describeChanges'

/** `null` is a place that a merged cell covers. */
const row = (...texts: (string | null)[]) =>
  addRow(
    { rows: [] },
    texts.map((text, node) => (text === null ? { tokens: [] } : { node, tokens: tokenizeNode(node, [{ text }]) })),
  )

test.each([
  { name: 'stays', right: row('运费', '500', ''), types: [] },
  { name: 'moves', right: row('运费', '', '500'), types: ['cells_change', 'cells_change'] },
])('an amount $name beside a merged cell that only one side counts as two columns', ({ right, types }) => {
  const changes = describeChanges({ left: [row('运费', null, '500', '')], right: [right] }, new Set(), {})
  expect(changes.map(({ type }) => type)).toEqual(types)
})

test.each([
  { left: '100', right: '1,700.50', subType: 'arabic_numeral' },
  { left: '5%', right: '7%', subType: 'arabic_numeral' },
  { left: '5%', right: '5‰', subType: undefined },
  { left: '100', right: '-100', subType: undefined },
  { left: '100', right: '(700)', subType: undefined },
  { left: '$100', right: '€700', subType: undefined },
  { left: '≥100', right: '≤700', subType: undefined },
])('where figures can be ignored, $left to $right is of the kind $subType', ({ left, right, subType }) => {
  const rows = { left: [row('运费', left)], right: [row('运费', right)] }
  const changes = describeChanges(rows, new Set(), { ignore_arabic_numeral: true })
  expect(changes.map((change) => change.subType)).toEqual([subType])
})
