import { expect, test } from 'vitest'
import { classifyPassage } from '../../documents/classifyPassage'
import { addRow } from '../../documents/Passage'
import { tokenizeNode } from '../../documents/tokenize'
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

test.each([
  { left: '数量。', right: '数量', subType: 'punctuation' },
  { left: '—', right: '', subType: 'punctuation' },
  { left: '•', right: '', subType: undefined },
  { left: '“500”', right: '‘500’', subType: 'punctuation' },
  { left: '6"', right: "6'", subType: undefined },
  { left: '第１，２項', right: '第１２項', subType: undefined },
  { left: '10 Units', right: '10 units', subType: 'letter_case' },
  { left: '10 KM', right: '10 km', subType: 'letter_case' },
  { left: '10 MB', right: '10 Mb', subType: undefined },
  { left: '10 mW', right: '10 MW', subType: undefined },
])(
  '$left to $right is of the kind $subType: what says something else is no matter of signs or letter case',
  (cells) => {
    const changes = describeChanges(
      { left: [row('运费', cells.left)], right: [row('运费', cells.right)] },
      new Set(),
      {},
    )
    expect(changes.map((change) => change.subType)).toEqual([cells.subType])
  },
)

test('a title that has another number on another level has it also where levels are ignored', () => {
  const title = (text: string, level: number) => [
    { ...classifyPassage(tokenizeNode(1, [{ text }]), true), level, node: 1 },
  ]
  const kindsWith = (ignore_catalog_level: boolean) =>
    describeChanges({ left: title('2. 付款', 1), right: title('1.1 付款', 2) }, new Set(), { ignore_catalog_level })
  expect(kindsWith(false)).toMatchObject([{ subType: 'document_catalog_level' }])
  expect(kindsWith(true)).toMatchObject([{ subType: 'chapter_numeral' }])
})
