/*
 * Checks that reversing a comparison swaps the side fields and turns insertions into deletions and
 * back. Each case gives a record and its expected mirror image; types without either word stay as
 * they are. The OCR case has neither id nor type, so only its side fields are exchanged.
 */
import { expect, test } from 'vitest'
import type { DiffListElement, PageRectMap } from '@/session/protocol/DiffRecord'
import { reverseDiffData } from './reverse'

/**
 * The maps differ in page and rectangle, so a swap that failed would show.
 */
const A: PageRectMap = { 0: [[1, 1, 2, 2]] }
const B: PageRectMap = { 5: [[3, 3, 4, 4]] }

test.each<{ name: string; given: DiffListElement; reversed: DiffListElement }>([
  {
    name: 'an insertion becomes a deletion, and a lone field changes sides',
    given: { id: 1, type: 'para_insert_kaiti', right_outline: A },
    reversed: { id: 1, type: 'para_delete_kaiti', left_outline: A },
  },
  {
    name: 'a change stays one',
    given: { id: 1, type: 'chars_change', sub_diff_type: 'punctuation', left_box: A, right_box: B },
    reversed: { id: 1, type: 'chars_change', sub_diff_type: 'punctuation', left_box: B, right_box: A },
  },
  {
    name: 'a deleted chapter becomes a new one',
    given: { id: 1, type: 'para_delete', sub_diff_type: 'chapter_title_delete' },
    reversed: { id: 1, type: 'para_insert', sub_diff_type: 'chapter_title_insert' },
  },
  {
    name: 'HTML nodes follow their document',
    given: { id: 1, type: 'chars_change', left: [{ node_id: '7' }], right_box: A },
    reversed: { id: 1, type: 'chars_change', right: [{ node_id: '7' }], left_box: A },
  },
  {
    name: 'the OCR flags',
    given: { left_ocr: { 0: true }, right_ocr: {} },
    reversed: { left_ocr: {}, right_ocr: { 0: true } },
  },
])('$name', ({ given, reversed }) => {
  reverseDiffData([given])
  // The strict comparison also rejects keys holding undefined: a field that moved to the other
  // side must be deleted from its old one.
  expect(given).toStrictEqual(reversed)
})
