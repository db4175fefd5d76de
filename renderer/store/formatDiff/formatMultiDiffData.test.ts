/*
 * Covers one-to-many differences: the boxes made for each sub file, the merging of differences and
 * analysis findings into one sorted list, and the grouping of findings by type. Expected places
 * are compared by page and rectangle, since box ids are random.
 */
import { expect, test } from 'vitest'
import type { Rect } from '@/session/protocol/DiffRecord'
import type { MultiDiffRecord } from '@/session/protocol/MultiDiffRecord'
import { type AnalysisItem, formatMultiDiffData, getAnalysisDiffTypes } from '.'

/**
 * Only the top edge varies, because it decides the order within a page.
 */
const at = (top: number): Rect => [10, top, 90, top + 10]
/**
 * `type` follows a given `task_type`, and the default place is the top of page 0, so a test names
 * only what it is about.
 */
const finding = (id: string, fields: Partial<AnalysisItem>): AnalysisItem => ({
  id,
  type: fields.task_type ?? 'faulty_wording',
  task_type: 'faulty_wording',
  outlines: { 0: [at(0)] },
  ...fields,
})

test('a difference gets boxes for each sub file that it concerns, fillings apart', () => {
  const record: MultiDiffRecord = {
    id: 1,
    type: 'change',
    left_box_key: [[2, [at(50), at(60)]]],
    sub1_diffs: {
      type: 'chars_change',
      left_box: { 2: [at(50), at(60)] },
      right_box: { 4: [at(50)] },
      right_outline: { 4: [at(45)] },
      filling_boxes: [{ type: 'fill', left: { 2: [at(50)] }, right: { 5: [at(50)] } }],
    },
    sub2_diffs: {},
    sub3_diffs: { type: 'para_insert' },
  }
  // `sub3_diffs` gets no file id on purpose.
  const [item] = formatMultiDiffData([record], [], 100, { sub1_diffs: 101, sub2_diffs: 102 })

  expect(item).toMatchObject({ leftFirstBox: { page: 2, outline: at(50) }, diffType: { text: '文字改动' } })
  // The filling on page 2 removes the left box at 50, yet the first box still points there. On the
  // right, the filling has the same rectangle but lies on page 5, so the box on page 4 stays.
  expect(item.sub1_diffs).toMatchObject({
    leftBoxes: [{ outline: at(60), fileId: 100, type: 'chars_change' }],
    leftFirstBox: { outline: at(50) },
    leftFillingBoxes: [{ outline: at(50), fileId: 100, type: 'fill' }],
    rightBoxes: [{ page: 4, fileId: 101 }],
    rightBlocks: [{ type: 'change' }],
    rightFillingBoxes: [{ page: 5, fileId: 101 }],
  })
  // Without a `left_outline` the field is absent, not an empty list.
  expect(item.sub1_diffs).not.toHaveProperty('leftBlocks')
  expect([item.sub2_diffs, item.sub3_diffs]).toEqual([{}, { type: 'para_insert' }])
})

test('differences and findings stand in reading order; a finding without a place is left out', () => {
  const records: MultiDiffRecord[] = [
    { id: 'nowhere', type: 'insert' },
    { id: 'page 10', type: 'insert', left_outline_key: [[10, [at(5)]]] },
    { id: 'page 9 low', type: 'delete', left_box_key: [[9, [at(300)]]], left_outline_key: [[0, [at(0)]]] },
  ]
  const findings = [
    finding('page 9 high', { task_type: 'space_check', outlines: { 11: [at(1)], 9: [at(20)] } }),
    finding('empty first page', { outlines: { 1: [], 2: [at(0)] } }),
    finding('no outlines', { outlines: null }),
  ]
  const items = formatMultiDiffData(records, findings, 100, {})
  // Page 9 comes before page 10 as a number, and top 20 before top 300; the item without a place
  // goes last.
  expect(items.map(({ id }) => id)).toEqual(['page 9 high', 'page 9 low', 'page 10', 'nowhere'])
  expect(items[0]).toMatchObject({
    diffType: { text: '空格检查' },
    sub1_diffs: { leftBlocks: [{ page: 9 }, { page: 11 }] },
  })
})

test('spaces, and low codes of any source but "mold", are format errors', () => {
  // 19999 and 20000 stand on either side of the limit for low codes. The finding with empty
  // outlines forms no group.
  const groups = getAnalysisDiffTypes([
    finding('a', { from: 'mold', code: 1 }),
    finding('b', { from: 'sys', code: 19999 }),
    finding('c', { from: 'sys', code: 20000 }),
    finding('d', { task_type: 'space_check', from: 'mold' }),
    finding('e', { task_type: 'date_check', outlines: {} }),
  ])
  expect(groups.map(({ text, count, data }) => [text, count, data.map(({ id }) => id)])).toEqual([
    ['错别字', 2, ['a', 'c']],
    ['格式错误', 2, ['b', 'd']],
  ])
})
