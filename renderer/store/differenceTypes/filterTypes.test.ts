/*
 * Checks which keys a difference is filtered by, how a filter list is matched against those keys,
 * and when the sub-type replaces the type.
 */
import { expect, test } from 'vitest'
import { getDiffFilterTypes, isDiffTypeMatchedByFilters, normalizeDocumentCatalogLevelDiffType } from './filterTypes'

// A page header or footer takes over the change word of the type, so para_insert with page_header
// adds page_header_insert, while other sub-types are used as they stand. An empty type is dropped
// from the keys.
test.each([
  { type: 'para_insert', sub_diff_type: undefined, keys: ['para_insert'] },
  { type: 'para_insert', sub_diff_type: 'page_header', keys: ['para_insert', 'page_header_insert'] },
  { type: 'chars_change_kaiti', sub_diff_type: 'page_footer', keys: ['chars_change_kaiti', 'page_footer_change'] },
  { type: 'chars_change', sub_diff_type: 'punctuation', keys: ['chars_change', 'punctuation'] },
  { type: '', sub_diff_type: 'punctuation', keys: ['punctuation'] },
])('$type with $sub_diff_type is filtered by $keys', ({ keys, ...record }) => {
  expect(getDiffFilterTypes(record)).toEqual(keys)
})

test.each([
  { types: undefined, matches: true },
  { types: [], matches: false },
  { types: ['chars_change'], matches: true },
  { types: ['punctuation'], matches: true },
  { types: ['letter_case'], matches: false },
])('changed punctuation against $types: $matches', ({ types, matches }) => {
  expect(isDiffTypeMatchedByFilters({ type: 'chars_change', sub_diff_type: 'punctuation' }, types)).toBe(matches)
})

test('only a changed chapter level takes the place of the type', () => {
  const normalize = (sub_diff_type: string) => normalizeDocumentCatalogLevelDiffType({ type: 'x', sub_diff_type })
  // toStrictEqual also rejects a sub_diff_type left behind as undefined, so the property itself
  // has to be gone.
  expect(normalize('document_catalog_level')).toStrictEqual({ type: 'document_catalog_level', sentType: 'x' })
  expect(normalize('punctuation')).toStrictEqual({ type: 'x', sub_diff_type: 'punctuation' })
})
