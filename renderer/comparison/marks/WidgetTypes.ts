/** The custom types of the marks of differences. */
export const WidgetTypes = {
  diffBox: 'diff-box',
  diffBlock: 'diff-block',
  diffBlockOCR: 'diff-block-ocr',
  diffBlockCrossPage: 'diff-block-cross-page',
  diffBlockOCRCrossPage: 'diff-block-ocr-cross-page',
  equalBlock: 'equal-block',
  diffBoxSimilar: 'diff-box-similar',
  faultyWording: 'faulty-wording',
  formatCheck: 'format-check',
} as const

/** The blocks that go on on another page. Their button says so, and must be seen without hovering. */
export const WidgetTypesAlwaysShowControlBar: readonly string[] = [
  WidgetTypes.diffBlockCrossPage,
  WidgetTypes.diffBlockOCRCrossPage,
]

export const WidgetOperaionsFixed: readonly string[] = ['cross-page']
