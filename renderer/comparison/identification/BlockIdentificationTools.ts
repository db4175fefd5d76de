import { AnnotationType } from '@viewer/core/viewerUtils'
import type { AnnotationData, AnnotationElement, PdfViewerApp, ViewerAppOptions } from '@viewer/index'
import { BLOCK_TYPE_GROUPS } from './blockTypes'
import { type CropRequest, cropBlock, getPageCanvas } from './pageImages'
import { type PageRotation, rotatePage } from './rotatePage'

/** For each property, the block types that are to have it. */
export type BlockTypeSettings = Partial<Record<'isAlwaysShow' | 'isAlwaysShowControlBar' | 'locked', readonly string[]>>

export interface ZoomRequest extends Pick<CropRequest, 'pageNumber' | 'outline' | 'scale'> {
  blockId: string
  /** The image goes under the table's active cell instead of under the whole mark. */
  isCell?: boolean
}

/** Shows blocks of a document as annotations of one viewer, and gives images of them. */
export class BlockIdentificationTools {
  readonly drawSelectionCustomType = 'tormel-identification-selection'
  drawingEndCallback: ((element: AnnotationElement) => void) | null = null

  constructor(readonly viewer: PdfViewerApp) {
    viewer.registerAnnotation(AnnotationType.Square, {
      customType: this.drawSelectionCustomType,
      classNames: ['selection'],
    })
  }

  /** The options of a viewer that only shows what was identified. */
  static getAppOptions(): ViewerAppOptions {
    return {
      locale: 'zh-CN',
      viewOnLoad: 0,
      defaultSpreadMode: 0,
      annotationMode: 1,
      enableWordSegmentation: false,
      disableViewerToolbar: true,
      disableDocAnnotation: true,
      disableStream: true,
      disableRange: true,
      disableAutoFocus: true,
      disableAnnotationList: true,
      disableCollaborate: true,
      disableDraggingAndDropping: true,
    }
  }

  registerAnnotationTypes({ isAlwaysShow = [], isAlwaysShowControlBar = [], locked = [] }: BlockTypeSettings = {}) {
    for (const kind of ['Square', 'Table'] as const) {
      for (const type of BLOCK_TYPE_GROUPS[kind]) {
        this.viewer.registerAnnotation(AnnotationType[kind], {
          customType: type,
          classNames: [type],
          isResizeEnable: false,
          autoFocusOnEnter: true,
          isAlwaysShow: isAlwaysShow.includes(type),
          isAlwaysShowControlBar: isAlwaysShowControlBar.includes(type),
          locked: locked.includes(type),
        })
      }
    }
  }

  /** Gives for each record its element, or null while its page has not been drawn. */
  addBlock(records: AnnotationData | readonly AnnotationData[]): (AnnotationElement | null)[] {
    return this.viewer.insertAnnotation(asIdentification(records))
  }

  updateBlock(records: AnnotationData | readonly AnnotationData[]): (AnnotationElement | null)[] {
    const copies = asIdentification(records)
    this.viewer.updateAnnotations(copies)
    return copies.map(({ id }) => this.viewer.getAnnotationById(id))
  }

  /** The page at the viewer's zoom times `scale`, in the screen's own pixels. It need not be in sight. */
  getPageCanvas(pageNumber: number, scale = 1): Promise<HTMLCanvasElement> {
    return getPageCanvas(this.viewer, pageNumber, scale)
  }

  cropBlock(request: CropRequest): HTMLCanvasElement {
    return cropBlock(this.viewer, request)
  }

  rotatePage(request: PageRotation): void {
    rotatePage(this.viewer, request)
  }

  setDrawSelection(): void {
    this.viewer.changeAnnotationType(this.drawSelectionCustomType)
  }

  closeDrawAnnotation(): void {
    this.viewer.changeAnnotationType('Null')
  }

  /** Lets the user draw a rectangle, which is reported and then taken off the page. `closeDrawAnnotation` ends the tool. */
  drawSelection(callback: (selection: AnnotationData) => void, { once = true } = {}): void {
    this.resetDrawSelection()
    this.drawingEndCallback = (element) => {
      // Later, when the other listeners have had the element too.
      setTimeout(() => this.viewer.removeAnnotationById(element.id))
      callback(element.toJSON())
    }
    this.viewer.annotationManager.on('annot-created', this.drawingEndCallback, { once })
    this.setDrawSelection()
  }

  resetDrawSelection(): void {
    if (this.drawingEndCallback) this.viewer.annotationManager.off('annot-created', this.drawingEndCallback)
    this.drawingEndCallback = null
  }

  /** Shows an enlarged image of a block under its mark. The caller removes the element it gets. */
  zoomInBlock({ blockId, isCell, ...crop }: ZoomRequest): HTMLElement {
    const layer = this.viewer.getPageLayer(crop.pageNumber)?.div
    const mark = this.viewer.getAnnotationById(blockId)?.container
    const target = isCell ? mark?.querySelector('.table-cell') : (mark?.querySelector('.annotation-border') ?? mark)
    if (!layer || !target) throw new Error(`The block "${blockId}" is not shown on page ${crop.pageNumber}`)

    const origin = layer.getBoundingClientRect()
    const { left, bottom, width } = target.getBoundingClientRect()
    const image = document.createElement('div')
    image.className = 'zoom-image'
    Object.assign(image.style, {
      position: 'absolute',
      zIndex: 200,
      top: `${bottom - origin.top}px`,
      left: `${left - origin.left - width / 2}px`,
    })
    image.append(this.cropBlock(crop))
    return layer.appendChild(image)
  }
}

function asIdentification(records: AnnotationData | readonly AnnotationData[]): AnnotationData[] {
  return [records].flat().map((record) => ({ ...record, identification: true }))
}
