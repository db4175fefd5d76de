import type { AnnotationData } from '@viewer/core/annotationRecords'
import { createSvgElement, setAttributes, toViewPoint } from '@viewer/core/viewerUtils'
import type { WidgetConfig, WidgetParameters } from '../AnnotationWidget'
import { TextMarkupWidget } from './TextMarkupWidget'

/** A line along every run of text, each with a copy in front of it that takes the pointer. */
abstract class TextLineWidget extends TextMarkupWidget {
  lines: SVGLineElement[] = []

  constructor(parameters: WidgetParameters, config?: WidgetConfig) {
    super(parameters, config)
    this.initializeByData(this.data)
  }

  /** How far above the run's bottom edge the line lies, as a fraction of the run's height. */
  protected abstract get lift(): number

  createLines({ quadPoints = [] }: AnnotationData): SVGLineElement[] {
    const view = this.viewportInfo
    return quadPoints.flatMap((quad) => {
      const [topLeft, , [x1, y1], [x2, y2]] = quad.map(({ x, y }) => toViewPoint(view, [x, y]))
      // "Up" is taken from the run itself, so it holds however the page and its text are turned.
      const dx = (topLeft[0] - x1) * this.lift
      const dy = (topLeft[1] - y1) * this.lift
      const attributes = { x1: x1 + dx, y1: y1 + dy, x2: x2 + dx, y2: y2 + dy, transform: this.layerTransform }
      const pair = [createSvgElement('line', 'annotation-line'), createSvgElement('line', 'annotation-line', 'front')]
      for (const line of pair) setAttributes(line, attributes)
      return pair
    })
  }

  protected drawRuns(): void {
    for (const line of this.lines) line.remove()
    this.lines = this.createLines(this.data)
    this.svg.append(...this.lines)
  }
}

export class UnderlineWidget extends TextLineWidget {
  override get defaultClasses(): string[] {
    return ['widget', 'underline-widget']
  }

  protected get lift(): number {
    return 0
  }
}

export class StrikeOutWidget extends TextLineWidget {
  override get defaultClasses(): string[] {
    return ['widget', 'strike-out-widget']
  }

  protected get lift(): number {
    return 0.5
  }
}
