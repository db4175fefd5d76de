export const DIFF_TYPE = {
  PARAGRAPH: 'paragraph',
  TABLE: 'table',
  SIMILAR: 'similar',
  LETTER_CASE: 'letter_case',
  PUNCTUATION: 'punctuation',
  ARABIC_NUMERAL: 'arabic_numeral',
  CHAPTER_TITLE: 'chapter_title',
  CHAPTER_TITLE_INSERT: 'chapter_title_insert',
  CHAPTER_TITLE_DELETE: 'chapter_title_delete',
  CHAPTER_TITLE_REPLACE: 'chapter_title_replace',
  DOCUMENT_CATALOG_LEVEL: 'document_catalog_level',
  CHAPTER_NUMERAL: 'chapter_numeral',
  DOCUMENT_CATALOG_PAGE: 'document_catalog_page',
  HEADER_FOOTER: 'header_footer',
  FAULTY_WORDING: 'faulty_wording',
  FORMAT_CHECK: 'format_check',
  DATE_CHECK: 'date_check',
} as const

export const EXTRA_DIFF_TYPE = {
  FONT_FORMAT_TYPE: 'font_format',
  PAGE_FOOTER: 'page_footer',
  PAGE_HEADER: 'page_header',
  PAGE_FOOTER_INSERT: 'page_footer_insert',
  PAGE_HEADER_INSERT: 'page_header_insert',
  PAGE_FOOTER_DELETE: 'page_footer_delete',
  PAGE_HEADER_DELETE: 'page_header_delete',
  PAGE_FOOTER_CHANGE: 'page_footer_change',
  PAGE_HEADER_CHANGE: 'page_header_change',
  EQUAL: 'equal',
} as const

export const REPEAT_CHECK_TYPE = {
  REPEAT_CHECK: 'repeat-check',
  COMPANY_ABBREVIATION: 'company_abbreviation',
} as const

/** The type of the group that stands first in every type list. */
export const ALL_TYPES = 'all'

/** The fine kinds behind each one-to-many kind. A record that fits several takes the first. */
export const MULTI_DIFF_TYPE_CATEGORY: Readonly<Record<string, readonly string[]>> = {
  change: ['chars_change', 'chars_replace', 'cells_change', 'line_replace', 'similar_chars_diff'],
  delete: ['para_delete', 'table_delete', 'cells_delete', 'line_delete'],
  insert: ['para_insert', 'table_insert', 'cells_insert', 'line_insert'],
}

/** The checks of a one-to-many comparison's main document. */
export const MAIN_DOCUMENT_TYPES: readonly string[] = [
  DIFF_TYPE.FAULTY_WORDING,
  DIFF_TYPE.FORMAT_CHECK,
  DIFF_TYPE.DATE_CHECK,
]

/** Groups whose members also stand in their own type's group: leave them out of sums. */
export const EXTRA_TWICE_DIFF_TYPES: readonly string[] = [EXTRA_DIFF_TYPE.FONT_FORMAT_TYPE]

export const HEADER_FOOTER_TYPES: readonly string[] = [
  EXTRA_DIFF_TYPE.PAGE_FOOTER_INSERT,
  EXTRA_DIFF_TYPE.PAGE_HEADER_INSERT,
  EXTRA_DIFF_TYPE.PAGE_FOOTER_DELETE,
  EXTRA_DIFF_TYPE.PAGE_HEADER_DELETE,
  EXTRA_DIFF_TYPE.PAGE_FOOTER_CHANGE,
  EXTRA_DIFF_TYPE.PAGE_HEADER_CHANGE,
]

/** The types outside "all": neither counted there nor shown by default. */
export const EXTRA_DIFF_TYPE_LIST: readonly string[] = [EXTRA_DIFF_TYPE.EQUAL, ...HEADER_FOOTER_TYPES]
