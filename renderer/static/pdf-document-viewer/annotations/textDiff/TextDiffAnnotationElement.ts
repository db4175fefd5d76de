import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { Rect } from '@viewer/core/viewerUtils'
import { toPageRect } from '@viewer/core/viewerUtils'
import { AnnotationElement } from '../AnnotationElement'
import type { OutlineType, WidgetConfig, WidgetParameters } from '../AnnotationWidget'
import type { ElementOptions, ElementParameters } from '../ElementParameters'
import { SquareWidget } from '../square/SquareWidget'

/**
 * An edit of a block of text. The text-diff extension draws its proofreading marks into the widget's SVG; without
 * the extension the block's rectangle is all there is to see.
 */
export class TextDiffAnnotationElement extends AnnotationElement<SquareWidget> {
  outlines: OutlineType[] = []
  #markRenderer?: { drawing(): void }

  constructor(parameters: ElementParameters, options?: ElementOptions) {
    super(parameters, options)
    this.className = ['text-diff-widget']
    this.createTextDiffAnnotElementHelper()
    this.buildView()
  }

  /** The characters of the page that the edited block covers. */
  get baseIndexes(): [first: number, last: number] {
    return this.data.indexes ?? [0, 0]
  }

  get viewportScale(): number {
    return this.viewportInfo.scale
  }

  override initialize(data: AnnotationData): void {
    super.initialize(data)
    this.loadAvatar((avatar) => this.setAvatar(avatar))
  }

  createWidget(parameters: WidgetParameters, config: WidgetConfig): SquareWidget {
    return new SquareWidget(parameters, config)
  }

  createTextDiffAnnotElementHelper(): void {
    this.#markRenderer = this.annotationService.textDiffExtension?.createTextDiffAnnotElementHelper(this)
  }

  override update(data: AnnotationData, redraw = true): HTMLElement | null {
    const container = super.update(data)
    this.loadAvatar((avatar) => this.setAvatar(avatar))
    if (redraw) this.#markRenderer?.drawing()
    return container
  }

  override render(): HTMLElement | null {
    const container = super.render()
    this.#markRenderer?.drawing()
    return container
  }

  /** `outlines` in points of the unrotated page. */
  getScaledOutlines(): Rect[] {
    return this.outlines.map((outline) => toPageRect(this.widget.outlineViewportInfo, outline))
  }

  setAvatar(avatar?: string): void {
    this.avatar = avatar
  }

  override toJSON(): AnnotationData {
    return { ...super.toJSON(), rects: this.getScaledOutlines() }
  }
}
