/*
 * Runs record lists through `getDiffTypes` and compares the order, counts and members of the
 * resulting groups. The order of members in "all" follows the groups before sorting, which is why
 * it can differ from the order of the groups below it. With a count table, "all" adds up table
 * numbers: 20 + 4 + 9 = 33, where "equal" is left out and the missing "line_delete" adds nothing.
 */
import { expect, test } from 'vitest'
import { type DiffCounts, getDiffTypes } from './getDiffTypes'

/**
 * `count` is undefined for a type that the given table lacks, even if it has members. The font
 * group counts its own members in any case: one in the table test, although the table says 20 for
 * its type.
 */
type Group = [type: string, count: number | undefined, ids: number[]]

// A record is written "type" or "type/sub-type"; its id is its position, from 1.
test.each<{ name: string; records: string[]; counts?: DiffCounts; groups: Group[] }>([
  { name: 'no differences', records: [], groups: [['all', 0, []]] },
  {
    name: 'by element, then change; special types last as they came; "all" group by group as they came',
    records: [
      'punctuation',
      'cells_change',
      'para_delete',
      'letter_case',
      'para_insert',
      'cells_change',
      'table_replace',
    ],
    groups: [
      ['all', 7, [1, 2, 6, 3, 4, 5, 7]],
      ['para_insert', 1, [5]],
      ['para_delete', 1, [3]],
      ['table_replace', 1, [7]],
      ['cells_change', 2, [2, 6]],
      ['punctuation', 1, [1]],
      ['letter_case', 1, [4]],
    ],
  },
  {
    name: 'sub-types are folded; equal content, headers and footers stay out of "all"',
    records: ['equal', 'para_insert/page_header', 'chars_change/document_catalog_level', 'chars_change/page_footer'],
    groups: [
      ['all', 1, [3]],
      ['equal', 1, [1]],
      ['page_header_insert', 1, [2]],
      ['document_catalog_level', 1, [3]],
      ['page_footer_change', 1, [4]],
    ],
  },
  {
    name: 'a font difference counts twice in the list and once in "all"',
    records: ['chars_change_simsun', 'para_insert_kaiti', 'chars_change_simsun', 'chars_change_bold'],
    groups: [
      ['all', 4, [1, 3, 2, 4]],
      ['para_insert_kaiti', 1, [2]],
      ['chars_change_simsun', 2, [1, 3]],
      ['chars_change_bold', 1, [4]],
      ['font_format', 3, [1, 2, 3]],
    ],
  },
  {
    name: "the server's table gives the counts, but not the font group's",
    records: ['chars_change', 'para_insert_kaiti', 'line_delete'],
    counts: { equal: 50, table_insert: 4, para_insert_kaiti: 20, chars_change: 9 },
    groups: [
      ['all', 33, [2, 1, 3]],
      ['para_insert_kaiti', 20, [2]],
      ['table_insert', 4, []],
      ['chars_change', 9, [1]],
      ['line_delete', undefined, [3]],
      ['equal', 50, []],
      ['font_format', 1, [2]],
    ],
  },
])('$name', ({ records, counts, groups }) => {
  const list = records.map((text, index) => {
    // Without a slash, `sub_diff_type` is undefined and the type stays as written.
    const [type, sub_diff_type] = text.split('/')
    return { id: index + 1, type, sub_diff_type }
  })
  // Members of the font group come in record order, 1, 2, 3, whereas "all" goes group by group, 1,
  // 3, 2, 4.
  expect(getDiffTypes(list, counts).map(({ type, count, data }) => [type, count, data.map(({ id }) => id)])).toEqual(
    groups,
  )
})

test('groups carry what the filter panel shows', () => {
  // The table above checks only types, counts and ids; texts and categories are checked here.
  expect(getDiffTypes([{ id: 1, type: 'para_insert_kaiti' }])).toMatchObject([
    { text: '全部类型' },
    { text: '段落新增(楷体)', category: 'paragraph', diff: 'insert' },
    { text: '字体格式差异', category: 'font_format' },
  ])
})
