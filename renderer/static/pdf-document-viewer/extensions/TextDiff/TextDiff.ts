import { hasText } from '@viewer/annotations/selection/TextPageView'
import type { TextDiffAnnotationElement } from '@viewer/annotations/textDiff/TextDiffAnnotationElement'
import type { TextDiffExtension } from '@viewer/application/extensions/KnownExtensions'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import { AnnotationType, type Rect } from '@viewer/core/viewerUtils'
import { DocumentExtension } from '../DocumentExtension'
import { EditedTextListRender } from './EditedTextListRender'
import { TextDiffAnnotationRender } from './TextDiffAnnotationRender'
import { TextDiffMarkRenderer } from './TextDiffMarkRenderer'
import { TextDiffUIService } from './TextDiffUIService'
import './textDiff.css'

export interface TextDiffOptions {
  /** False: marks are drawn only when the host calls the viewer's `startTextDiffAnnotRender`. */
  autoRender?: boolean
  /** False: no list beside the pages. */
  showEditedTextList?: boolean
}

/** Lets the user retype a paragraph, and shows the changes on the page as a proofreader would mark them. */
export class TextDiff extends DocumentExtension implements TextDiffExtension {
  readonly name = 'text-diff'
  readonly autoRender: boolean
  readonly showEditedTextList: boolean
  // Renderer and service are there as soon as the extension is: its tool can be chosen before any document is open.
  textDiffAnnotationRender!: TextDiffAnnotationRender
  textDiffUIService!: TextDiffUIService
  editedTextListRender?: EditedTextListRender

  constructor({ autoRender = true, showEditedTextList = true }: TextDiffOptions = {}) {
    super()
    this.autoRender = autoRender
    this.showEditedTextList = showEditedTextList
  }

  override onAppCreated(app: PdfViewerApp): void {
    super.onAppCreated(app)
    this.textDiffAnnotationRender = new TextDiffAnnotationRender({
      rootEle: app.appContainer,
      autoRender: this.autoRender,
      getBlockOutlines: (pageNumber) => getBlockOutlines(app, pageNumber),
    })
    this.textDiffUIService = new TextDiffUIService(app, this.textDiffAnnotationRender)
  }

  override onDocClosed(): void {
    super.onDocClosed()
    this.editedTextListRender = undefined
    this.textDiffUIService.reset()
    this.textDiffAnnotationRender.reset()
  }

  async activate(): Promise<void> {
    await this.app?.readyPromise
    this.editedTextListRender?.activateTextListTab()
  }

  createTextDiffAnnotElementHelper(element: TextDiffAnnotationElement): TextDiffMarkRenderer {
    return new TextDiffMarkRenderer(element, this.textDiffAnnotationRender)
  }

  protected setUp(app: PdfViewerApp, closed: AbortSignal): void {
    if (this.showEditedTextList) this.editedTextListRender = new EditedTextListRender(app, closed)
    // The tool may have been chosen while the document was loading.
    if (app.UIManager.parentAnnotType === 'TextDiff') this.editedTextListRender?.activateTextListTab()
    app.addEventListener('blur', ({ data }) => this.textDiffUIService.leave(data), { signal: closed })
    app.addEventListener(
      'annot-removed',
      ({ data }) => {
        if (data.annotationType !== AnnotationType.TextDiff) return
        this.textDiffAnnotationRender.forget(data)
        this.textDiffUIService.leave(data)
      },
      { signal: closed },
    )
  }
}

async function getBlockOutlines({ pages }: PdfViewerApp, pageNumber: number): Promise<Rect[]> {
  const pageView = pages[pageNumber - 1]
  return hasText(pageView) ? (await pageView.pdfPage.getElementBlockInfos()).map(({ outline }) => outline) : []
}
