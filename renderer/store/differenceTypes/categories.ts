import { DIFF_TYPE, EXTRA_DIFF_TYPE } from './typeKeys'

/** The filter panel offers each type of these categories under its own text. */
export const MAIN_CATEGORIES: readonly string[] = [
  DIFF_TYPE.PARAGRAPH,
  DIFF_TYPE.TABLE,
  DIFF_TYPE.SIMILAR,
  DIFF_TYPE.DOCUMENT_CATALOG_LEVEL,
]

/** Chapter titles aside, the filter panel offers each of these as one entry. */
export const SECONDARY_CATEGORIES: readonly string[] = [
  DIFF_TYPE.LETTER_CASE,
  DIFF_TYPE.PUNCTUATION,
  DIFF_TYPE.ARABIC_NUMERAL,
  DIFF_TYPE.CHAPTER_TITLE,
  DIFF_TYPE.CHAPTER_NUMERAL,
  DIFF_TYPE.DOCUMENT_CATALOG_PAGE,
  EXTRA_DIFF_TYPE.FONT_FORMAT_TYPE,
]

export const ALL_CATEGORIES: readonly string[] = [...MAIN_CATEGORIES, ...SECONDARY_CATEGORIES]

/** The names of categories and special types, as keys of the message catalogue. */
export const CATEGORIES_NAME: Readonly<Record<string, string>> = {
  all: '全部类型',
  paragraph: '段落差异',
  table: '表格差异',
  similar: '形近字差异',
  letter_case: '字母大小写差异',
  punctuation: '标点符号差异',
  arabic_numeral: '数字上的差异',
  chapter_title: '章节标题差异',
  chapter_title_insert: '章节新增',
  chapter_title_delete: '章节删除',
  chapter_title_replace: '章节标题差异',
  chapter_numeral: '章节序号差异',
  document_catalog_page: '文档目录差异',
  font_format: '字体格式差异',
  document_catalog_level: '章节层级差异',
  format_check: '格式错误',
  faulty_wording: '错别字',
  date_check: '日期检查',
  equal: '无差异',
  page_footer_insert: '页脚新增',
  page_header_insert: '页眉新增',
  page_footer_delete: '页脚删除',
  page_header_delete: '页眉删除',
  page_footer_change: '页脚改动',
  page_header_change: '页眉改动',
}
