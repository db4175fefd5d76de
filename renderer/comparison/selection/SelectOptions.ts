/** What travels with an index from the strip, the keys and the pages to the selection. */
export interface SelectOptions {
  /** The strip centres the icon. */
  inCenter?: boolean
  /** Runs even when the index is the current one. */
  rerender?: boolean
  /** Nothing is skipped, and the index becomes current even while the right document must first be switched. */
  updateCurrentIndex?: boolean
  /** Ignored differences are not skipped. */
  ignoreAutoJump?: boolean
}
