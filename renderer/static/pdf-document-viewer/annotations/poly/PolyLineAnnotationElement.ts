import type { AnnotationData } from '@viewer/core/annotationRecords'
import { AnnotationType, ViewerEventName } from '@viewer/core/viewerUtils'
import { AnnotationElement } from '../AnnotationElement'
import type { WidgetConfig, WidgetParameters } from '../AnnotationWidget'
import type { CustomAnnotClass, CustomAnnotConfig } from '../customTypes/CustomAnnotConfig'
import { createCustomClass } from '../customTypes/createCustomClass'
import type { ElementParameters } from '../ElementParameters'
import { PolyLineWidget } from './PolyLineWidget'

export class PolyLineAnnotationElement extends AnnotationElement<PolyLineWidget> {
  constructor(parameters: ElementParameters) {
    super(parameters, { ignoreBorder: true })
    this.isResizeEnable = false
    // Vertex handles are part of the drawing, so it is the widget that must refuse another author's hand.
    this.widget.editable = this.editable
    this.widget.verticesEl.classList.toggle('read-only', !this.editable)
    this.buildView()
  }

  createWidget(parameters: WidgetParameters, config: WidgetConfig): PolyLineWidget {
    return new PolyLineWidget(parameters, this.withVertexHooks(config))
  }

  /** In pixels of the layer. */
  addVertex(x: number, y: number): void {
    this.widget.addVertex(x, y)
    this.announce(ViewerEventName.VERTEX_CHANGED)
  }

  undoVertex(): void {
    this.widget.undoVertex()
    if (!this.widget.destroyed) this.announce(ViewerEventName.VERTEX_CHANGED)
  }

  override check(): boolean {
    return this.widget.validate()
  }

  override toJSON(): AnnotationData {
    return { ...super.toJSON(), vertices: this.widget.getVertices() }
  }

  protected withVertexHooks(config: WidgetConfig): WidgetConfig {
    return {
      ...config,
      events: {
        onVertexMouseDown: () => {
          this.focus = true
        },
        onVertexChanged: () => this.announce(ViewerEventName.VERTEX_CHANGED),
        onVertexMove: () => this.onOutlineUpdated(),
      },
    }
  }
}

export function createCustomPolyLineClass(config: CustomAnnotConfig): CustomAnnotClass {
  return createCustomClass(PolyLineAnnotationElement, AnnotationType.PolyLine, config, { isResizeEnable: false })
}
