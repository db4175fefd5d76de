/** The options of one comparison. A true `ignore_` switch leaves that kind of difference out. */
export interface CompareConfig {
  ignore_header_footer?: boolean
  ignore_punctuations?: boolean
  ignore_case?: boolean
  ignore_chapt_numbers?: boolean
  ignore_chapter_title?: boolean
  ignore_diff_on_toc_page?: boolean
  ignore_arabic_numeral?: boolean
  ignore_catalog_level?: boolean
  /** The typeface whose font differences are kept: "simsun", "kaiti" or empty. */
  fontname?: string
  /** "bold" or empty. */
  fontstyle?: string
  /** For a repeat check: a fraction of 1, or a percentage when it is above 1. */
  similar_threshold?: number
  use_rs_quenvar?: boolean
  use_tavrelle_rs?: boolean
  /** A key of `COMPARE_FILE_TYPES`. */
  file_type?: string
  is_html_compare?: boolean
  /** `column` 1: that document is laid out in several columns. */
  file1?: { column: 0 | 1 }
  file2?: { column: 0 | 1 }
  /** "html" or "hybrid"; written by the server only. */
  compare_result_mode?: string
}
