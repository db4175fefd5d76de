import { expect, test } from 'vitest'
import type { DiffFilters } from '@/store/modules/typeList'
import { countDiffs, filterDiffResult } from './filterDiffResult'

const LIST = ['para_insert', 'chars_change', 'page_header_change', 'para_insert', 'equal'].map((type, id) => ({
  id,
  type,
}))
const TOTALS = { all: 3, para_insert: 2, chars_change: 1, page_header_change: 1, equal: 1, font_format: 2 }

test.each<{ name: string; filters: DiffFilters; shown: number[]; count: number }>([
  { name: 'no filter', filters: {}, shown: [0, 1, 3], count: 0 },
  { name: 'one type', filters: { types: ['para_insert'] }, shown: [0, 3], count: 2 },
  {
    name: 'the font group counts nothing twice',
    filters: { types: ['para_insert', 'font_format'] },
    shown: [0, 3],
    count: 2,
  },
  { name: 'a type that the result lacks', filters: { types: ['table_delete'] }, shown: [], count: 0 },
  { name: 'an extra type hides the others', filters: { types: ['equal', 'chars_change'] }, shown: [4], count: 2 },
  { name: 'a chapter', filters: { chapterIds: [LIST[3], LIST[1]] }, shown: [1, 3], count: 2 },
  {
    name: 'a chapter and a type',
    filters: { chapterIds: LIST.slice(1), types: ['para_insert'] },
    shown: [3],
    count: 1,
  },
  { name: 'a chapter without differences', filters: { chapterIds: [], types: ['para_insert'] }, shown: [], count: 0 },
  {
    name: 'what a category and a chapter have in common',
    filters: { ids: [LIST[0], LIST[3]], chapterIds: [LIST[1], LIST[3]] },
    shown: [3],
    count: 1,
  },
])('$name', ({ filters, shown, count }) => {
  expect(filterDiffResult(LIST, filters).map(({ id }) => id)).toEqual(shown)
  expect(countDiffs(TOTALS, filters)).toBe(count)
})
