/*
 * Backs a stamp on the page with a StampWidget and turns resizing off before the view is built.
 */
import { AnnotationElement } from '../AnnotationElement'
import type { WidgetConfig, WidgetParameters } from '../AnnotationWidget'
import type { ElementParameters } from '../ElementParameters'
import { StampWidget } from './StampWidget'

export class StampAnnotationElement extends AnnotationElement<StampWidget> {
  constructor(parameters: ElementParameters) {
    super(parameters)
    this.isResizeEnable = false
    this.buildView()
  }

  createWidget(parameters: WidgetParameters, config: WidgetConfig): StampWidget {
    return new StampWidget(parameters, config)
  }
}
