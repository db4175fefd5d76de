/*
 * Turns a rectangular frame on a page into an element whose geometry and drawing belong to a
 * SquareWidget. The element builds that widget, asks it whether the frame is large enough to be
 * valid, and goes through the annotation service to store a changed record or to find the
 * characters inside the frame. The function at the end hands the same element class to
 * createCustomClass with a custom type's settings.
 */
import { HIGHLIGHT_COLOR } from '@viewer/core/annotationRecords'
import { AnnotationType, BuiltinCustomType, DEFAULT_ANNOTATION_COLOR } from '@viewer/core/viewerUtils'
import { AnnotationElement } from '../AnnotationElement'
import type { CharBox } from '../AnnotationService'
import type { WidgetConfig, WidgetParameters } from '../AnnotationWidget'
import type { CustomAnnotClass, CustomAnnotConfig } from '../customTypes/CustomAnnotConfig'
import { createCustomClass } from '../customTypes/createCustomClass'
import type { ElementParameters } from '../ElementParameters'
import { SquareWidget } from './SquareWidget'

export class SquareAnnotationElement extends AnnotationElement<SquareWidget> {
  constructor(parameters: ElementParameters) {
    super(parameters)
    if (this.customType !== BuiltinCustomType.PDF_VIEWER_EDIT_TEXT_RECT) this.resizeAbility = this.createResizeAbility()
    this.buildView()
  }

  createWidget(parameters: WidgetParameters, config: WidgetConfig): SquareWidget {
    return new SquareWidget(parameters, config)
  }

  override check(): boolean {
    return this.widget.validate()
  }

  /** Turns a plain frame into a yellow highlight, and back. */
  async highlight(): Promise<void> {
    const record = this.toJSON()
    // Any subject other than 'Highlight' counts as plain, and the earlier colour and subject are
    // not kept: two calls on a red frame leave it in the default colour with the subject 'Square'.
    const wasHighlight = record.subj === 'Highlight'
    // The spread gives the record its own array, so a later change to the record cannot reach the
    // shared constant.
    record.color = [...(wasHighlight ? DEFAULT_ANNOTATION_COLOR : HIGHLIGHT_COLOR)]
    record.subj = wasHighlight ? 'Square' : 'Highlight'
    this.container.dataset.subj = record.subj
    this.annotationService.updateAnnotations([record])
  }

  getAllCharBox(): Promise<CharBox[]> {
    return this.annotationService.getAllCharBoxInSquare(this.pageNumber, this.toJSON().rect)
  }
}

export function createCustomSquareClass(config: CustomAnnotConfig): CustomAnnotClass {
  return createCustomClass(SquareAnnotationElement, AnnotationType.Square, config)
}
