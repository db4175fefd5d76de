/*
 * Checks which picture and colour a difference type gets, both for types with an entry of their
 * own and for those whose name has to be taken apart first.
 */
import { expect, test } from 'vitest'
import { iconInfo } from './iconInfo'

test.each([
  ['para_insert', 'icon-insert', '#DB1616'],
  ['page_footer_delete', 'icon-delete', '#DB1616'],
  ['chars_change', 'icon-replace', '#DB1616'],
  ['chapter_title_replace', 'icon-replace', '#DB1616'],
  ['document_catalog_page', 'icon-replace', '#DB1616'],
  ['punctuation', 'icon-replace', '#DB1616'],
  ['para_insert_kaiti', 'icon-insert', '#67B502'],
  ['similar_chars_diff', 'icon-similar', 'inherit'],
  ['format_check', 'icon-format-check', '#6576DB'],
  ['company_abbreviation', 'company_abbreviation', '#F6AB2F'],
  ['all', 'icon-all', 'inherit'],
])('%s is drawn as %s in %s', (type, name, color) => {
  // `toEqual` passes over undefined keys, so the `sign: undefined` of `similar_chars_diff` need
  // not be listed.
  expect(iconInfo(type)).toEqual({ name, color })
})

test('a theme has pictures for plain changes only', () => {
  // `para_delete_simsun` keeps its plain name because font changes return before the theme is
  // looked at.
  const names = ['cells_change', 'para_delete_simsun', 'equal'].map((type) => iconInfo(type, 'dark').name)
  expect(names).toEqual(['icon-replace-dark', 'icon-delete', 'icon-equal'])
})
