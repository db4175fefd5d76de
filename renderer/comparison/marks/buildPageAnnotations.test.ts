import { expect, test } from 'vitest'
import type { DiffRecord, Rect } from '@/session/protocol/DiffRecord'
import { type DiffBox, formatDiffData } from '@/store/formatDiff'
import type { PageAnnotations } from '../document-viewer/PageAnnotation'
import { addExtraMarks } from './addExtraMarks'
import { buildPageAnnotations, type MarkSource } from './buildPageAnnotations'

const FIRST: Rect = [10, 10, 90, 30]
const SECOND: Rect = [10, 40, 90, 60]

function build(record: Partial<DiffRecord>, source: Partial<MarkSource> = {}) {
  const diffs = formatDiffData([{ id: 5, type: 'chars_change', ...record }], 1, 2)
  return buildPageAnnotations({ diffs, mode: 'PDF', compareId: 9, file1Id: 1, file2Id: 2, ...source })
}

const typesOf = (pages: PageAnnotations) => Object.values(pages).flatMap((marks = []) => marks.map(({ type }) => type))
const scans = { isSupportOcrChars: true, fileIsOCR: { left_ocr: { 3: true }, right_ocr: { 4: true } } }

test.each<{ name: string; type?: string; source: Partial<MarkSource>; types: string[] }>([
  { name: 'without buttons', source: { ...scans, isSupportOcrChars: false }, types: Array(3).fill('diff-block') },
  {
    name: 'over two pages',
    source: { isSupportOcrChars: true },
    types: ['diff-block', 'diff-block-cross-page', 'diff-block'],
  },
  { name: 'on a scan', source: scans, types: ['diff-block-ocr', 'diff-block-ocr-cross-page', 'diff-block'] },
  { name: 'of a finding on a scan', type: 'faulty_wording', source: scans, types: Array(3).fill('faulty-wording') },
  { name: 'unchanged', type: 'equal', source: { mode: 'HTML_PDF_SIMILARITY' }, types: Array(3).fill('equal-block') },
  { name: 'repeated', type: 'equal', source: { mode: 'PDF_SIMILARITY' }, types: Array(3).fill('diff-block') },
])('blocks $name', ({ type = 'para_delete', source, types }) => {
  expect(typesOf(build({ type, left_outline: { 3: [FIRST, SECOND], 4: [FIRST] } }, source).left)).toEqual(types)
})

test('boxes follow the blocks, know those of their page, and are widened where they have no size', () => {
  const { left, right } = build({
    cmp_id: 4,
    right_outline: { 0: [FIRST], 1: [SECOND] },
    right_box: { 1: [[20, 40, 20, 60]] },
    right_similar_boxes: { 1: [[30, 50, 40, 50.5]] },
  })
  const origin = { compareId: 4, fileId: 2 }
  const related = { ...origin, blocksRelated: [right[1]?.[0].id] }
  expect(left).toEqual({})
  expect(right[1]).toMatchObject([
    { type: 'diff-block', pageNumber: 2, outline: SECOND, data: { ...origin, side: 'right' } },
    { type: 'diff-box', outline: [20, 40, 26, 60], data: related },
    { type: 'diff-box-similar', outline: [30, 47, 40, 53.5], data: related },
  ])
})

test('one-to-many: only the part of the sub-file on the right, with its fillings', () => {
  const box = (type: string): DiffBox => ({ id: type, page: 0, outline: FIRST, type })
  const [item] = formatDiffData([{ id: 1, type: 'change' }], 1, 2)
  const sub2_diffs = { rightBlocks: [], rightBoxes: [box('change')], rightFillingBoxes: [box('blank')] }
  const diffs = [{ ...item, sub1_diffs: {}, sub2_diffs }]
  expect(typesOf(buildPageAnnotations({ diffs, mode: 'PDF_MULTI', subFileNum: 2 }).right)).toEqual([
    'diff-box',
    'blank',
  ])
  expect(buildPageAnnotations({ diffs, mode: 'PDF_MULTI', subFileNum: 1 })).toEqual({ left: {}, right: {} })
})

test('extra marks join their side and leave the marks of the differences as they were', () => {
  const { left } = build({ left_outline: { 0: [FIRST], 1: [FIRST] } })
  const mini = (page: number): DiffBox => ({ id: `mini${page}`, page, outline: FIRST, type: 'mini' })
  const marked = addExtraMarks(left, 'left', {
    showCommentInfo: { page: 2, seat: 'left', data: { id: 'note', type: 'comment', pageNumber: 3, outline: FIRST } },
    pageCustomAnnotations: [{ type: 'recheck', leftBoxes: [], rightBoxes: [mini(0)] }],
    miniDiffInfo: { leftText: '', rightText: '', leftAnnot: [mini(0), mini(5)] },
  })
  expect(typesOf(marked)).toEqual(['diff-block', 'mini', 'diff-block', 'comment'])
  expect(typesOf(left)).toEqual(['diff-block', 'diff-block'])
})
