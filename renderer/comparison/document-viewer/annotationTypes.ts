import { AnnotationType } from '@viewer/core/viewerUtils'
import type { ControlBarItem, CtrlBarType, CustomAnnotConfig, PdfViewerApp } from '@viewer/index'
import type { Mark } from './PageAnnotation'

/** One button of a mark's control bar. */
export interface AnnotationOperationEntry {
  title: string
  handler(item: ControlBarItem & { annotation: Mark }): unknown
  iconClassList: string[]
  floatType: CtrlBarType
  render?(item: ControlBarItem): HTMLElement
}

export interface AnnotationTypeEntry {
  type: AnnotationType
  customType: string
  classNames: readonly string[]
  operation: readonly AnnotationOperationEntry[]
  isAlwaysShowControlBar: boolean
}

/** The custom types that every viewer of a comparison knows. */
export const ANNOTATION_SUB_TYPES = {
  searchAnnotationSubType: 'search',
  commentAnnotationSubType: 'comment',
  underLineAnnotationSubType: '$$underlineBlock',
  recheckSquareAnnotationSubType: 'recheck',
  multiUnderLineAnnotationSubType: 'underline',
  multiBlankLineAnnotationSubType: 'blank',
  highlightAnnotationSubType: 'highlight',
  miniDiffAnnotationSubType: 'mini',
} as const

/**
 * The boxes that a user draws. The first two words of the name make the viewer count their points on the page as shown,
 * as the server does.
 */
export const TOOLS_BOX = 'tormel-identification-tools-box'

const OWN_TYPES = [
  [ANNOTATION_SUB_TYPES.searchAnnotationSubType, AnnotationType.Highlight, 'search-result'],
  [ANNOTATION_SUB_TYPES.highlightAnnotationSubType, AnnotationType.Highlight, 'hightlight-result'],
  [ANNOTATION_SUB_TYPES.commentAnnotationSubType, AnnotationType.Square, 'comment-result'],
  [ANNOTATION_SUB_TYPES.underLineAnnotationSubType, AnnotationType.Underline, 'underline-result'],
  [ANNOTATION_SUB_TYPES.recheckSquareAnnotationSubType, AnnotationType.Square, 'recheck-result'],
  [ANNOTATION_SUB_TYPES.multiUnderLineAnnotationSubType, AnnotationType.Square, 'multi-underline-result'],
  [ANNOTATION_SUB_TYPES.multiBlankLineAnnotationSubType, AnnotationType.Square, 'multi-blank-result'],
  [ANNOTATION_SUB_TYPES.miniDiffAnnotationSubType, AnnotationType.Square, 'mini-diff-result'],
] as const

const ONLY_SHOWN: Partial<CustomAnnotConfig> = { events: ['mouseenter'], isResizeEnable: false, isAlwaysShow: true }

export function registerOwnTypes(app: PdfViewerApp): void {
  for (const [customType, kind, className] of OWN_TYPES) {
    app.registerAnnotation(kind, { ...ONLY_SHOWN, customType, classNames: [className] })
  }
}

export function registerAnnotationTypes(app: PdfViewerApp, entries: readonly AnnotationTypeEntry[]): void {
  for (const { type, customType, classNames, operation, isAlwaysShowControlBar } of entries) {
    for (const entry of operation) registerOperation(app, customType, entry)
    app.registerAnnotation(type, {
      ...ONLY_SHOWN,
      customType,
      classNames: [customType, ...classNames],
      isAlwaysShowControlBar,
    })
  }
}

function registerOperation(app: PdfViewerApp, customType: string, entry: AnnotationOperationEntry): void {
  app.registerAnnotationOperation(customType, entry.floatType, {
    type: entry.title,
    classNames: entry.iconClassList,
    render: entry.render ?? (() => createButton(entry.title)),
    handleDOMEvents: {
      click(item, event) {
        // A click that reached the viewer would take the focus, and with it the bar, from the mark.
        event.stopPropagation()
        const annotation = app.getAnnotationById(item.annotationId)
        if (annotation) entry.handler(Object.assign(item, { annotation }))
      },
    },
  })
}

function createButton(title: string): HTMLElement {
  const button = document.createElement('li')
  button.title = title
  button.append(document.createElement('i'))
  return button
}
