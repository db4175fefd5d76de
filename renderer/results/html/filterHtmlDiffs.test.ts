import { expect, test } from 'vitest'
import { formatHtmlDiffData } from '@/store/formatDiff'
import { filterHtmlDiffs } from './filterHtmlDiffs'

const diffs = formatHtmlDiffData([
  { id: 1, type: 'chars_change', sub_diff_type: 'page_header' },
  { id: 2, type: 'chars_change' },
  { id: 3, type: 'para_insert' },
  { id: 4, type: 'chars_change', sub_diff_type: 'punctuation' },
])

test.each([
  { name: 'no filter', filters: {}, ids: [1, 2, 3, 4] },
  { name: 'a type leaves out headers and punctuation', filters: { types: ['chars_change'] }, ids: [2] },
  { name: 'the header when asked for', filters: { types: ['page_header_change'] }, ids: [1] },
  {
    name: 'ids and types together',
    filters: { ids: diffs.slice(1), types: ['para_insert', 'page_header_change'] },
    ids: [3],
  },
])('$name', ({ filters, ids }) => {
  expect(filterHtmlDiffs(diffs, filters).map(({ id }) => id)).toEqual(ids)
})
