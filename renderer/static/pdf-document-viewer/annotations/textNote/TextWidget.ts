/*
 * Draws a note as a single sprite icon and keeps it the size of the widget. The icon is made in
 * the constructor before the record is applied, and parseRect turns a mere press into a square for
 * it.
 */
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { createSpriteIcon } from '@viewer/core/icons/createSpriteIcon'
import { drawnIcons } from '@viewer/core/icons/iconSprite'
import { keepInside, POPUP_OFFSET, type Rect, scaleRect, setAttributes } from '@viewer/core/viewerUtils'
import { AnnotationWidget, type OutlineType, type WidgetConfig, type WidgetParameters } from '../AnnotationWidget'
import { disableDrawingOn } from '../setDataAttributes'

/** A note: an icon that fills the record's rectangle. */
export class TextWidget extends AnnotationWidget {
  readonly icon: SVGSVGElement

  constructor(parameters: WidgetParameters, config?: WidgetConfig) {
    super(parameters, config)
    // Has to exist before initializeByData, because updateViewDimensions sets its size.
    this.icon = this.createIcon(this.data)
    this.svg.append(this.icon)
    this.initializeByData(this.data)
  }

  /**
   * Left empty: the icon is the note's only drawing, and the constructor adds it.
   */
  override createContent(): DocumentFragment {
    return document.createDocumentFragment()
  }

  override updateViewDimensions(): void {
    const size = { width: `${this.width}px`, height: `${this.height}px` }
    setAttributes(this.icon, size)
    this.updateContainerSize(size)
  }

  /** A rectangle without width is the place where the user pressed: the note stands on it, inside the page. */
  override parseRect(rect: Readonly<Rect>): OutlineType {
    const [x, y, x2] = rect
    if (x !== x2) return super.parseRect(rect)
    const { width, height, rotation, scale } = this.viewportInfo
    // Centred on the pressed point, with its bottom edge there.
    const square: Rect = [x - POPUP_OFFSET / 2, y - POPUP_OFFSET, x + POPUP_OFFSET / 2, y]
    // On its side, a page of 600 by 800 is shown 800 wide and 600 high.
    const [shownWidth, shownHeight] = rotation % 180 ? [height, width] : [width, height]
    // Kept inside before scaling, since the square and the page size are both still unscaled.
    return scaleRect(keepInside(square, shownWidth, shownHeight), scale)
  }

  createIcon({ name }: AnnotationData): SVGSVGElement {
    // Files name others too, such as "Star".
    const icon = `annotation-${name?.toLowerCase()}`
    return createSpriteIcon(drawnIcons.has(icon) ? icon : 'annotation-comment')
  }

  override addAttributes(el: HTMLElement, data: AnnotationData): void {
    super.addAttributes(el, data)
    disableDrawingOn(el)
  }
}
