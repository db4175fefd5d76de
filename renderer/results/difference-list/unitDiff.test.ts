import { expect, test } from 'vitest'
import type { ContextPiece, DiffRecord, Rect } from '@/session/protocol/DiffRecord'
import { formatDiffData } from '@/store/formatDiff'
import { formatEntries, getUnitDiffText, type ListEntry, NeedRematchError } from './unitDiff'

const BOX: Rect = [10, 10, 50, 20]

const diff = (record: Partial<DiffRecord>) => formatDiffData([{ id: 1, type: 'chars_change', ...record }], 1, 2)[0]
const linesOf = (entries: ListEntry[]) =>
  entries.map(({ allTextOfOneDiff }) => allTextOfOneDiff.map(({ leftText, rightText }) => [leftText, rightText]))
const unit = (left: string, right: string) => ({ left: { text: left, page2: [BOX] }, right: { text: right } })

test('each difference gets its own context, whatever the order, and keeps its place without one', () => {
  const contexts = {
    1: { diffs: [unit('共10天', '共15天'), unit('same', 'same')] },
    2: { diffs: [unit('共10天', '共15天')] },
    3: { diffs: null },
    4: { diffs: [unit('[图片]', '[图片]')] },
  }
  const diffs = [diff({ id: 2, type: 'cells_change' }), ...[9, 1, 3, 4].map((id) => diff({ id }))]
  expect(linesOf(formatEntries(diffs, contexts))).toEqual([
    [['共10天', '共15天']],
    [[null, null]],
    [['10', '15']],
    [[null, null]],
    [['[图片]', '[图片]']],
  ])
})

test('with the documents swapped, texts and boxes of fetched contexts swap too', () => {
  const [{ allTextOfOneDiff }] = formatEntries([diff({})], { 1: { diffs: [unit('old', '')] } }, true)
  expect(allTextOfOneDiff).toMatchObject([
    { rightText: 'old', showLeftLine: false, leftAnnot: [], rightAnnot: [{ page: 2, outline: BOX }], parentDiffId: 1 },
  ])
})

test.each<{ name: string; piece: ContextPiece; isTaken: boolean }>([
  { name: 'inside', piece: ['x', [20, 10, 30, 20], 3], isTaken: true },
  { name: 'without a page', piece: ['x', [20, 10, 30, 20]], isTaken: true },
  { name: 'on the first page', piece: ['x', [20, 10, 30, 20], 0], isTaken: false },
  { name: '2.5 points in', piece: ['x', [47.5, 10, 60, 20]], isTaken: false },
  { name: 'further in, by a sliver of height', piece: ['x', [47.4, 19.9, 60, 30]], isTaken: true },
  { name: 'on the next line', piece: ['x', [20, 20, 30, 30]], isTaken: false },
])('a piece of an older context $name', ({ piece, isTaken }) => {
  const legacy = diff({ left_box: { page3: [BOX] }, left_context: [piece] })
  expect(getUnitDiffText(legacy, 0, 'left')).toBe(isTaken ? 'x' : '')
})

test('older contexts give one unit per box of the longer side, and are refused when a side is missing', () => {
  const below: Rect = [10, 30, 50, 40]
  const legacy = diff({ type: 'cells_change', left_box: { page0: [BOX] }, right_box: { page0: [BOX, below] } })
  const left_context: ContextPiece[] = [['a', BOX]]
  const right_context: ContextPiece[] = [
    ['b', BOX],
    ['c', below],
  ]
  expect(linesOf(formatEntries([legacy], { 1: { left_context, right_context } }))).toEqual([
    [
      ['a', 'b'],
      ['', 'c'],
    ],
  ])
  expect(() => formatEntries([legacy], { 1: { left_context } })).toThrow(NeedRematchError)
})
