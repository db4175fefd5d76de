/*
 * Pins down how rectangle maps become boxes and how difference records become items with boxes,
 * blocks and a first box per side. The record tests go through `formatDiffData` or
 * `formatMixedDiffData`, which change the given records, so each call builds fresh ones. A last
 * test covers the recursive freezing of plain objects.
 */
import { describe, expect, test } from 'vitest'
import type { DiffRecord, Rect } from '@/session/protocol/DiffRecord'
import { deepFreeze, formatBox, formatDiffData, formatMixedDiffData } from '.'

/**
 * R and S differ in the fourth number alone, so a comparison that stopped earlier would merge
 * them.
 */
const R: Rect = [10, 20, 30.5, 40]
const S: Rect = [10, 20, 30.5, 41]

describe('formatBox', () => {
  // Integer-like keys are enumerated first and in ascending order, others as inserted. In the
  // third case the keys run 1, 2, page1; the search for page 1 starts at its first box, skips page
  // 2, adds S and drops the repeated R.
  test.each<{ name: string; map: Parameters<typeof formatBox>[0]; boxes: [number, Rect][] }>([
    {
      name: 'bare pages first, repeats once',
      map: { page2: [R, [...R]], 0: [S] },
      boxes: [
        [0, S],
        [2, R],
      ],
    },
    {
      name: 'named pages as they came',
      map: { page10: [R], page9: [R] },
      boxes: [
        [10, R],
        [9, R],
      ],
    },
    {
      name: 'one page under both spellings',
      map: { 1: [R], 2: [R], page1: [S, R] },
      boxes: [
        [1, R],
        [2, R],
        [1, S],
      ],
    },
    { name: 'keys that are no page', map: { text: '甲', page: [R], pagex: [R], '': [R] }, boxes: [] },
    { name: 'no map', map: undefined, boxes: [] },
  ])('$name', ({ map, boxes }) => {
    expect(formatBox(map, 7, 'mini')).toEqual(
      boxes.map(([page, outline]) => ({ id: expect.any(String), page, outline, fileId: 7, type: 'mini' })),
    )
  })
})

describe('formatDiffData', () => {
  // The left file is 1 and the right file 2; `fields` is spread last and may replace the id or
  // type.
  const format = (fields: Partial<DiffRecord>) => formatDiffData([{ id: 5, type: 'chars_change', ...fields }], 1, 2)[0]

  test('each side gets its own file, and look-alikes follow the text even where they cover it', () => {
    const item = format({ left_box: { 0: [R] }, left_similar_boxes: { 0: [R] }, right_box: { 3: [S] }, ratio: 0.5 })
    expect(item).toMatchObject({
      leftBoxes: [
        { fileId: 1, type: 'chars_change', outline: R },
        { fileId: 1, type: 'similar', outline: R },
      ],
      rightBoxes: [{ fileId: 2, page: 3, outline: S }],
      diffType: { text: '段落文字改动' },
      ratio: 0.5,
    })
    // Identity matters here: the first box is the very object in the list, not an equal copy with
    // another id.
    expect(item.leftFirstBox).toBe(item.leftBoxes[0])
    expect(item.leftBoxes[0].id).not.toBe(item.leftBoxes[1].id)
  })

  test('a side without text begins at its first block, one without either nowhere', () => {
    const item = format({ left_box: {}, left_outline: { page4: [S, R] } })
    expect(item).toMatchObject({ leftBoxes: [], leftFirstBox: { page: 4, outline: S }, rightFirstBox: null })
    expect(item.leftBlocks).toHaveLength(2)
  })

  // 0 is a real `cmp_id` and gives a prefix; only null and undefined leave the numeric id as it
  // is.
  test.each([
    { cmp_id: 0, id: '0_5' },
    { cmp_id: 12, id: '12_5' },
    { cmp_id: null, id: 5 },
  ])('cmp_id $cmp_id gives the id $id', ({ cmp_id, id }) => {
    expect(format({ cmp_id }).id).toBe(id)
  })

  test('a sub file takes over the right side only', () => {
    // Both sides share one map, which shows that boxes are made per call: moving the right ones to
    // file 9 must not touch the left.
    const map = { 0: [R] }
    const item = format({ sub_file_id: 9, left_box: map, right_box: map, right_outline: map })
    expect([item.leftBoxes, item.rightBoxes, item.rightBlocks].map(([box]) => box.fileId)).toEqual([1, 9, 9])
  })

  test('a side shown as HTML has no rectangles, whatever the record holds', () => {
    const records = [{ id: 1, type: 'para_change', left_box: { 0: [R] }, right_box: { 0: [R] } }]
    // "docx" is not "html", so the right side is handled like a PDF and keeps its rectangle.
    const items = formatMixedDiffData(records, 1, 2, { file1RenderMode: 'html', file2RenderMode: 'docx' })
    expect(items).toBe(records)
    expect(items[0]).toMatchObject({ leftBoxes: [], leftBlocks: [], leftFirstBox: null, rightBoxes: [{ outline: R }] })
  })
})

test('deepFreeze reaches through lists, hidden members and records frozen only on top', () => {
  const [inList, hidden, underFrozen] = [{}, {}, {}]
  // `defineProperty` makes `hidden` non-enumerable, so a walk over `Object.keys` would miss it.
  const record = Object.defineProperty({ list: [[inList], null], top: Object.freeze({ underFrozen }) }, 'hidden', {
    value: hidden,
  })
  expect([deepFreeze(record), record.list, inList, hidden, underFrozen].every(Object.isFrozen)).toBe(true)
})
