/** What a result page's control bar serves. */
export const DIFF_CONTROL_BAR_TYPE = {
  PDF: 'PDF',
  HTML: 'HTML',
  /** A pair of a repeat check. */
  PDF_SIMILARITY: 'PDF_SIMILARITY',
  PDF_ONLY_DIFF: 'PDF_ONLY_DIFF',
  /** One-to-many. */
  PDF_MULTI: 'PDF_MULTI',
  /** A repeat check of an HTML document against a PDF. */
  HTML_PDF_SIMILARITY: 'HTML_PDF_SIMILARITY',
} as const

/** Where a result page shows the two file names. */
export const SHOW_FILE_NAME_MODE = {
  /** Behind a toolbar icon. */
  DEFAULT: 'default',
  /** In the middle of the top toolbar. */
  TOP_EXPAND: 'top',
  BOTTOM_EXPAND: 'bottom',
  /** At the top, on a bar of their own. */
  ONLY_TOP: 'only_top',
  LEFT_BOTTOM_RIGHT_TOP: 'left_bottom_right_top',
} as const
