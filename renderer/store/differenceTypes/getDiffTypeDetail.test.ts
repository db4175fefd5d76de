/*
 * Pins down how a type key and an optional given text become a category, a text to show and a
 * change word, first for the untranslated texts and then with the language switched to Japanese.
 */
import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, test } from 'vitest'
import { jp } from '@/base/i18n'
import { getDiffTypeDetail } from './getDiffTypeDetail'

// Special types with a category take their last word as the change word, the others their second:
// page_header_change gives "change", but page_footer_replace, which has no category, gives
// "footer". The row "constructor" makes sure that names inherited from Object.prototype are not
// taken for known types.
test.each([
  ['para_insert', '', 'paragraph', '段落新增', 'insert'],
  ['para_insert', '新增', 'paragraph', '段落新增', 'insert'],
  ['line_delete', '', 'table', '表格行删除', 'delete'],
  ['chars_change_kaiti_bold', '', 'paragraph', '段落文字改动(楷体加粗)', 'change'],
  ['cells_replace_simsun', '', 'table', '单元格改动(宋体)', 'replace'],
  ['para_delete_simsun_kaiti', '', 'paragraph', '段落删除(楷体)(宋体)', 'delete'],
  ['chars_change_bold', '', 'paragraph', '段落文字改动', 'change'],
  ['similar_chars_diff', '别的', 'similar', '形近字', 'similar'],
  ['document_catalog_level', '', 'document_catalog_level', '章节层级差异', 'level'],
  ['chapter_title_insert', '', 'chapter_title', '章节新增', 'insert'],
  ['letter_case', '', 'letter_case', '字母大小写差异', 'case'],
  ['date_check', '', 'format_check', '日期检查', 'check'],
  ['faulty_wording', '多字', 'faulty_wording', '多字', 'wording'],
  ['page_header_change', '', 'header_footer', '页眉改动', 'change'],
  ['page_footer_replace', '', undefined, '', 'footer'],
  ['insert', '新增', 'insert', '新增', 'insert'],
  ['company_abbreviation', '', 'company_abbreviation', '', 'abbreviation'],
  ['equal', '', undefined, '无差异', 'equal'],
  ['font_format', '', undefined, '字体格式差异', 'format'],
  ['repeat-check', '', undefined, '', 'repeat-check'],
  ['constructor', '', undefined, '', 'constructor'],
])('%s, given the text "%s"', (type, given, category, text, diff) => {
  const detail = getDiffTypeDetail(type, given)
  expect([detail.type, detail.category, detail.text, detail.diff]).toEqual([type, category, text, diff])
})

test('font markers are flagged apart', () => {
  expect(getDiffTypeDetail('chars_change_kaiti_bold')).toMatchObject({ hasKaiti: true, hasSimsun: false })
  expect(getDiffTypeDetail('chars_change_simsun')).toMatchObject({ hasKaiti: false, hasSimsun: true })
})

test("its own texts are translated, the caller's is not", () => {
  setBuildSettings({ APP_LANGUAGE: 'jp' })
  expect(getDiffTypeDetail('para_insert').text).toBe(jp.段落新增)
  // The given text is itself a key of the Japanese catalogue, so it would come back changed if it
  // were passed through the translation.
  expect(getDiffTypeDetail('insert', '段落新增').text).toBe('段落新增')
})
