import { AnnotationType, type Point } from '@viewer/core/viewerUtils'
import type { WidgetConfig, WidgetParameters } from '../AnnotationWidget'
import type { CustomAnnotClass, CustomAnnotConfig } from '../customTypes/CustomAnnotConfig'
import { createCustomClass } from '../customTypes/createCustomClass'
import { PolygonWidget } from './PolygonWidget'
import { PolyLineAnnotationElement } from './PolyLineAnnotationElement'

export class PolygonAnnotationElement extends PolyLineAnnotationElement {
  /** In pixels of the layer. */
  get vertices(): Point[] {
    return this.widget.vertices
  }

  get vertexNodes(): SVGCircleElement[] {
    return this.widget.vertexNodes
  }

  get canClose(): boolean {
    return this.isDrawing && this.check()
  }

  override createWidget(parameters: WidgetParameters, config: WidgetConfig): PolygonWidget {
    return new PolygonWidget(parameters, this.withVertexHooks(config))
  }
}

export function createCustomPolygonClass(config: CustomAnnotConfig): CustomAnnotClass {
  return createCustomClass(PolygonAnnotationElement, AnnotationType.Polygon, config, { isResizeEnable: false })
}
