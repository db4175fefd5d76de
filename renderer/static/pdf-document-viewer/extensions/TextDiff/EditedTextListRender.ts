import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { AnnotationType } from '@viewer/core/viewerUtils'
import { debounce } from 'lodash-es'
import { EditedTextListItem } from './EditedTextListItem'

const TAB_KEY = 'editedTextList'
/** In milliseconds. A host's records arrive one by one, and get their entries in one pass. */
const BATCH_DELAY = 100

/** The tab beside the pages that lists the edited paragraphs of one document, until `closed` aborts. */
export class EditedTextListRender {
  /** The list's entries by annotation id, as are those still to be added. */
  readonly #entries = new Map<string, EditedTextListItem>()
  readonly #pendingIds = new Set<string>()
  readonly #addPendingLater = debounce(() => this.#addPending(), BATCH_DELAY)

  constructor(
    private readonly app: PdfViewerApp,
    closed: AbortSignal,
  ) {
    const props = { container: app.appConfig.mainContainer, getCurrentPageNumber: () => app.page, typeLabel: '编辑' }
    app.sidebarManager.addTab({ key: TAB_KEY, label: '编辑列表', props })

    const untilClosed = { signal: closed }
    app.addEventListener('annot-updated', ({ data }) => this.#addToEditedTextList(data), untilClosed)
    // A record on a page that was never drawn has no element whose end its entry would hear of.
    app.addEventListener('annot-removed', ({ data }) => this.#remove(data.id), untilClosed)
    app.addEventListener('pagerendered', () => this.#list?.updateAnnotationPositionDebounce(), untilClosed)
    closed.addEventListener('abort', () => this.#reset())
    for (const { data } of app.annotationManager.filter()) this.#addToEditedTextList(data)
  }

  activateTextListTab(): void {
    this.app.sidebarManager.setActiveTabKey(TAB_KEY)
  }

  get #list() {
    return this.app.sidebarManager.getComponentIns(TAB_KEY)
  }

  #addToEditedTextList({ id, annotationType }: AnnotationData): void {
    if (annotationType !== AnnotationType.TextDiff || this.#entries.has(id)) return
    this.#pendingIds.add(id)
    this.#addPendingLater()
  }

  #addPending(): void {
    for (const id of this.#pendingIds) {
      const annotData = this.app.annotationManager.getById(id)?.data
      if (!annotData) continue
      const entry = new EditedTextListItem({ annotData, app: this.app })
      this.#entries.set(id, entry)
      void this.#list?.addAnnotRelatedItem(entry)
    }
    this.#pendingIds.clear()
  }

  #remove(id: string): void {
    this.#entries.get(id)?.destroy()
    this.#entries.delete(id)
  }

  #reset(): void {
    this.#addPendingLater.cancel()
    this.#list?.reset()
    for (const id of this.#entries.keys()) this.#remove(id)
  }
}
