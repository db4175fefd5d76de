/*
 * Strokes arrive in page points, are kept in layer pixels while they are shown, and go back
 * through the opposite conversion when data is read out. Drawing adds points and derives the
 * outline from their bounding box, and an outline update redraws the paths. A move works the other
 * way round: the outline leads, and the points catch up when it ends.
 */
import { type AnnotationData, INK_COLOR, type InkStroke, readInkLists } from '@viewer/core/annotationRecords'
import {
  createSvgElement,
  getInkListsBoundingRect,
  getInkPathData,
  type Point,
  setAttributes,
  toPagePoint,
  toViewPoint,
  viewForRecord,
} from '@viewer/core/viewerUtils'
import {
  AnnotationWidget,
  type OutlineType,
  type WidgetConfig,
  type WidgetData,
  type WidgetParameters,
} from '../AnnotationWidget'
import { matchShapeCount } from '../matchShapeCount'

function mapPoints(strokes: readonly InkStroke[], convert: (point: Point) => Point): InkStroke[] {
  return strokes.map((stroke) =>
    stroke.map((point) => {
      const [x, y] = convert([point.x, point.y])
      return { x, y }
    }),
  )
}

/** Free-hand strokes. */
export class InkWidget extends AnnotationWidget {
  /** In pixels of the layer. */
  inkLists: InkStroke[]
  readonly lines: SVGPathElement[] = []
  /** A copy of each line, which takes the pointer. */
  readonly frontLines: SVGPathElement[] = []

  constructor(parameters: WidgetParameters, config?: WidgetConfig) {
    super(parameters, config)
    // `lines` and `frontLines` get their arrays only once `super` has returned, so anything that
    // draws has to wait until here. The strokes come first because `onOutlineUpdated` reads them.
    this.inkLists = this.parseInkLists(this.data)
    this.initializeByData(this.data)
  }

  override get defaultClasses(): string[] {
    return ['widget', 'ink-widget']
  }

  parseInkLists(data: WidgetData): InkStroke[] {
    const view = viewForRecord(this.viewportInfo, data.rect)
    return mapPoints(readInkLists(data), (point) => toViewPoint(view, point))
  }

  /** The strokes in points of the unrotated page. */
  getInkLists(): InkStroke[] {
    return mapPoints(this.inkLists, (point) => toPagePoint(this.outlineViewportInfo, point))
  }

  override applyStyles(el: HTMLElement, data: AnnotationData): void {
    super.applyStyles(el, { ...data, color: data.color ?? [...INK_COLOR] })
  }

  override updateByData(data: WidgetData): void {
    // Set before the base class runs, so that a redraw during its update finds the new strokes and
    // not the old ones.
    this.inkLists = this.parseInkLists(data)
    super.updateByData(data)
  }

  override onOutlineUpdated(): void {
    super.onOutlineUpdated()
    this.drawInk(this.inkLists)
  }

  /** The paths ride along in their container; their points are shifted once, at the end. */
  override onUserMove(outline: OutlineType): void {
    // Calls the base class's `onOutlineUpdated` and skips the one above, which would redraw the
    // paths from points that haven't been shifted yet.
    this.updateOutline(outline)
    super.onOutlineUpdated()
  }

  override moveEnd(start: Readonly<Point>): void {
    // Measured from the outline and not from the pointer: a start of [10, 20] and an outline now
    // at [25, 18] shift each point by 15 and -2.
    const [dx, dy] = [this.outline[0] - start[0], this.outline[1] - start[1]]
    this.inkLists = mapPoints(this.inkLists, ([x, y]) => [x + dx, y + dy])
    super.moveEnd(start)
    this.drawInk(this.inkLists)
  }

  override drawing(x: number, y: number): void {
    // Drawing extends the first stroke alone, which must already exist, though it may be empty. A
    // point that occurs anywhere in the stroke is skipped, not just a repeat of the last one.
    const [stroke] = this.inkLists
    if (stroke.some((point) => point.x === x && point.y === y)) return
    stroke.push({ x, y })
    this.setOutline(getInkListsBoundingRect(this.inkLists))
  }

  override handleDrawEnd(): void {
    this.setOutline(getInkListsBoundingRect(this.inkLists))
    super.handleDrawEnd()
  }

  drawInk(strokes: readonly InkStroke[]): void {
    // Both arrays get one path per stroke, so the same index in `strokes`, `lines` and
    // `frontLines` belongs together in the loop below.
    matchShapeCount(this.svg, this.lines, strokes.length, () => createSvgElement('path', 'annotation-path'))
    matchShapeCount(this.svg, this.frontLines, strokes.length, () =>
      createSvgElement('path', 'annotation-path', 'front'),
    )
    for (const [index, stroke] of strokes.entries()) {
      const attributes = { d: getInkPathData(stroke), transform: this.layerTransform }
      setAttributes(this.lines[index], attributes)
      setAttributes(this.frontLines[index], attributes)
    }
  }

  override validate(): boolean {
    // One stroke of two points is enough. Strokes of lengths 1 and 1 fail, since a lone point
    // makes no line; 1 and 2 pass.
    return this.inkLists.some((stroke) => stroke.length > 1)
  }

  override toData(): WidgetData {
    return { ...super.toData(), inkLists: this.getInkLists() }
  }
}
