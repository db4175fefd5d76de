import type { AnnotationDomEvent } from '@viewer/annotations/annotationEvents'
import { setBoxProperties } from '@viewer/annotations/setBoxProperties'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import { type AnnotationData, UnderlineAnnotationData } from '@viewer/core/annotationRecords'
import { AnnotationType, BorderStyle } from '@viewer/core/viewerUtils'
import { DocumentExtension } from '../DocumentExtension'
import { buildNERTooltip } from './buildNERTooltip'
import type { NEREntity } from './NEREntity'

const CUSTOM_TYPE = 'NER'

export interface NEROptions<Entity extends NEREntity = NEREntity> {
  /** Asked each time a page has been drawn. Pages count from 1. */
  getNERData?(pageNumber: number): Promise<Entity[]>
  onClick?(entity: Entity): void
  tooltipClassNames?: string[]
}

/** Underlines the names that the host recognises, and tells more of one while the pointer is over it. */
export class NERExtension<Entity extends NEREntity = NEREntity> extends DocumentExtension {
  readonly name = 'NER'
  /** The entities by annotation id, as are their tooltips. */
  readonly #entities = new Map<string, Entity>()
  readonly #tooltips = new Map<string, HTMLElement>()

  constructor(readonly options: NEROptions<Entity> = {}) {
    super()
    if (!options.getNERData) {
      console.error('[warn] Option "getNERData" is required, see pdf-document-viewer/README.md#extensions')
    }
  }

  override onDocClosed(): void {
    super.onDocClosed()
    for (const tooltip of this.#tooltips.values()) tooltip.remove()
    this.#tooltips.clear()
    this.#entities.clear()
  }

  protected setUp(app: PdfViewerApp, closed: AbortSignal): void {
    if (!this.options.getNERData) return
    app.registerAnnotation(AnnotationType.Underline, { customType: CUSTOM_TYPE })
    const markPage = (pageNumber: number) =>
      this.#markPage(app, pageNumber, closed).catch((error: unknown) => {
        if (!closed.aborted) console.error(`The entities of page ${pageNumber} could not be shown`, error)
      })
    const untilClosed = { signal: closed }
    app.addEventListener('pagerendered', ({ pageNumber }) => markPage(pageNumber), untilClosed)
    app.addEventListener('annot-mouseenter', (event) => this.#showTooltip(app, event), untilClosed)
    app.addEventListener('annot-mouseleave', (event) => this.#hideTooltip(event), untilClosed)
    app.addEventListener('annot-click', (event) => this.#reportClick(event), untilClosed)
    for (const { id } of app.getMountedPages()) void markPage(id)
  }

  async #markPage(app: PdfViewerApp, pageNumber: number, closed: AbortSignal): Promise<void> {
    const entities = await this.options.getNERData?.(pageNumber)
    if (!entities || closed.aborted) return
    const records = entities.map((entity, position) => {
      const id = `NER_${pageNumber}_${position}`
      this.#entities.set(id, entity)
      return toUnderline(id, pageNumber, entity)
    })
    app.insertAnnotation(records)
  }

  #showTooltip(app: PdfViewerApp, { annotation }: AnnotationDomEvent): void {
    const { id, pageNumber, ctrlBarPoint, width, height } = annotation
    const entity = this.#entities.get(id)
    const container = app.getPageLayer(pageNumber)?.controlBarContainer
    if (!entity || !container) return
    const tooltip = this.#tooltips.get(id) ?? this.#createTooltip(id, entity)
    // A page that was out of sight for long has come back with a new layer.
    if (tooltip.parentNode !== container) container.append(tooltip)
    setBoxProperties(tooltip, ctrlBarPoint[1], ctrlBarPoint[0], width, height)
    tooltip.hidden = false
  }

  #createTooltip(id: string, entity: Entity): HTMLElement {
    const tooltip = buildNERTooltip(id, entity)
    tooltip.classList.add(...(this.options.tooltipClassNames ?? []))
    tooltip.addEventListener('mouseleave', () => {
      tooltip.hidden = true
    })
    this.#tooltips.set(id, tooltip)
    return tooltip
  }

  #hideTooltip({ annotation, event }: AnnotationDomEvent): void {
    const tooltip = this.#tooltips.get(annotation.id)
    const entered = event instanceof MouseEvent ? event.relatedTarget : null
    if (tooltip && !(entered instanceof Node && tooltip.contains(entered))) tooltip.hidden = true
  }

  #reportClick({ annotation }: AnnotationDomEvent): void {
    const entity = this.#entities.get(annotation.id)
    try {
      if (entity) this.options.onClick?.(entity)
    } catch (error) {
      console.error('The click on an entity could not be reported', error)
    }
  }
}

function toUnderline(id: string, pageNumber: number, { rect, fullName }: NEREntity): AnnotationData {
  const [left, top, right, bottom] = rect
  const underline = new UnderlineAnnotationData({
    rect,
    pageNumber,
    quadPoints: [[top, bottom].flatMap((y) => [left, right].map((x) => ({ x, y })))],
    titleObj: { str: '', dir: 'ltr' },
    contentsObj: { str: fullName, dir: 'ltr' },
  })
  const borderStyle = { width: 1.5, style: BorderStyle.D, dashArray: [4, 3] }
  return { ...underline, id, customType: CUSTOM_TYPE, color: [255, 177, 109], borderStyle }
}
