/*
 * Draws a highlight as one SVG rectangle for each run of text, reusing the rectangles between
 * redraws.
 */
import { createSvgElement, setAttributes } from '@viewer/core/viewerUtils'
import type { WidgetConfig, WidgetData, WidgetParameters } from '../AnnotationWidget'
import { matchShapeCount } from '../matchShapeCount'
import { TextMarkupWidget } from './TextMarkupWidget'

export class HighlightWidget extends TextMarkupWidget {
  readonly quadrilaterals: SVGRectElement[] = []

  constructor(parameters: WidgetParameters, config?: WidgetConfig) {
    super(parameters, config)
    // Comes after super, because drawRuns needs `quadrilaterals`, and a field of this class exists
    // only once super has returned.
    this.initializeByData(this.data)
  }

  override get defaultClasses(): string[] {
    return ['widget', 'highlight-widget']
  }

  override toData(): WidgetData {
    return { ...super.toData(), subj: this.data.subj }
  }

  protected drawRuns(): void {
    const runs = this.getOutlines()
    const [left, top] = this.outline
    // Must come before the loop, which expects a rectangle at every run's index.
    matchShapeCount(this.svg, this.quadrilaterals, runs.length, () => createSvgElement('rect', 'annotation-quad'))
    for (const [index, [x1, y1, x2, y2]] of runs.entries()) {
      // Relative to the widget's own corner: a run at 110 in an outline starting at 100 moves by
      // 10.
      const transform = `translate(${x1 - left}, ${y1 - top})`
      setAttributes(this.quadrilaterals[index], { width: x2 - x1, height: y2 - y1, transform })
    }
  }
}
