import type { IndexPair } from '@engine/commands/results'
import type { AnnotationWidget } from '@viewer/annotations/AnnotationWidget'
import type { OperationOption } from '@viewer/annotations/controlBar/OperationOption'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import { AnnotationData } from '@viewer/core/annotationRecords'
import { AnnotationType, BuiltinCustomType, BuiltinWidgetId, type Rect } from '@viewer/core/viewerUtils'
import { createWidgetOnPage } from '@viewer/tools/drawing/createWidgetOnPage'

/** Between a paragraph and its frame, in points. */
const FRAME_MARGIN = 2

/** Shows the frame around a paragraph, with its button. The page need not have been drawn yet. */
export function createFrame(
  { UIManager: tools, pages }: PdfViewerApp,
  { pageNumber, indexes, rect: [x1, y1, x2, y2] }: { pageNumber: number; indexes: IndexPair; rect: Rect },
  onEdit: () => void,
): AnnotationWidget {
  const rect: Rect = [x1 - FRAME_MARGIN, y1 - FRAME_MARGIN, x2 + FRAME_MARGIN, y2 + FRAME_MARGIN]
  const data = new AnnotationData(
    { rect, pageNumber },
    AnnotationType.Square,
    BuiltinCustomType.PDF_VIEWER_EDIT_TEXT_RECT,
  )
  const id = BuiltinWidgetId.PDF_VIEWER_EDIT_TEXT_RECT_ID
  const frame = createWidgetOnPage(tools, { ...data, id, indexes, color: undefined }, pages[pageNumber - 1])
  frame.addClass('text-block-widget')

  const edit: OperationOption = {
    type: 'edit-text',
    classNames: ['edit-text-operation'],
    render: () => Object.assign(document.createElement('li'), { textContent: '编辑' }),
    // The button lies over the paragraph above, which must not take the frame from under the pointer.
    handleDOMEvents: { click: onEdit, mousemove: (_, event) => event.stopPropagation() },
  }
  void tools.createWidgetToolbar(frame, { 'right-top': [edit] })
  tools.renderWidget(frame)
  return frame
}
