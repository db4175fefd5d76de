import { AnnotationWidget, type WidgetConfig, type WidgetParameters } from '../AnnotationWidget'

/** A plain rectangle where the document has a stamp. */
export class StampWidget extends AnnotationWidget {
  constructor(parameters: WidgetParameters, config?: WidgetConfig) {
    super(parameters, config)
    this.initializeByData(this.data)
  }
}
