/*
 * Draws a frame as one SVG rect that takes its size from the outline whenever that changes. While
 * the user draws, two points set the outline, and validate then judges the resulting width and
 * height.
 */
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { createSvgElement, setAttributes } from '@viewer/core/viewerUtils'
import { AnnotationWidget, type WidgetConfig, type WidgetParameters } from '../AnnotationWidget'

/** In CSS pixels. A smaller frame is a click that slipped, not a drawing. */
const MIN_SIDE = 10

export class SquareWidget extends AnnotationWidget {
  readonly front = createSvgElement('rect', 'annotation-border', 'front')

  constructor(parameters: WidgetParameters, config?: WidgetConfig) {
    super(parameters, config)
    // Field initialisers run after super returns, so `front` does not exist before this point, and
    // the overrides that use it need it.
    this.initializeByData(this.data)
    this.resizeAbility = this.createResizeAbility()
  }

  override get defaultClasses(): string[] {
    return ['widget', 'square-widget']
  }

  override onOutlineUpdated(): void {
    super.onOutlineUpdated()
    setAttributes(this.front, { width: this.width, height: this.height })
  }

  override createContent(data: AnnotationData): DocumentFragment {
    const content = super.createContent(data)
    content.append(this.front)
    return content
  }

  override drawing(x: number, y: number, x0: number, y0: number): void {
    this.setOutline([x0, y0, x, y])
  }

  override validate(): boolean {
    // Both sides must reach the limit: 10 by 10 passes, 200 by 9 does not.
    return this.width >= MIN_SIDE && this.height >= MIN_SIDE
  }
}
