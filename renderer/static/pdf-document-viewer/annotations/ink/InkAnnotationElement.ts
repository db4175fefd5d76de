/*
 * Puts an ink widget on the page as an annotation that can't be resized, and writes its strokes
 * back into the record.
 */
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { AnnotationElement } from '../AnnotationElement'
import type { WidgetConfig, WidgetParameters } from '../AnnotationWidget'
import type { ElementParameters } from '../ElementParameters'
import { InkWidget } from './InkWidget'

export class InkAnnotationElement extends AnnotationElement<InkWidget> {
  constructor(parameters: ElementParameters) {
    super(parameters, { ignoreBorder: true })
    this.isResizeEnable = false
    this.buildView()
  }

  createWidget(parameters: WidgetParameters, config: WidgetConfig): InkWidget {
    return new InkWidget(parameters, config)
  }

  override toJSON(): AnnotationData {
    // The widget converts its strokes to page points first, so the string holds page coordinates
    // and not pixels of the current zoom.
    return { ...super.toJSON(), inkLists: JSON.stringify(this.widget.getInkLists()) }
  }

  override check(): boolean {
    return this.widget.validate()
  }
}
