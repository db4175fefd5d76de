import type { AnnotationUpdatedEvent } from '@viewer/annotations/annotationEvents'
import type { KnownExtensions } from '@viewer/application/extensions/KnownExtensions'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { AnnotationType } from '@viewer/core/viewerUtils'
import type { SidebarList } from '@viewer/tools/sidebar/SidebarTab'
import { debounce, sortBy } from 'lodash-es'
import { DocumentExtension } from '../DocumentExtension'
import { createListEntry } from './createListEntry'

type PopupList = KnownExtensions['popupList']

const TAB_KEY = 'annotPopup'
/** In milliseconds. A document's comments arrive one by one, and get their entries together. */
const BATCH_DELAY = 100
/** A card takes a millisecond or more to make. A host may store a thousand comments, which must not freeze the page. */
const BATCH_SIZE = 50

/** Shows the comment threads in a list beside the pages. Those of notes stay on the page. */
export class PopupListExtension extends DocumentExtension implements PopupList {
  readonly name = 'popupList'
  /** The popup to open as soon as it has its entry. */
  #pendingActiveId = ''
  /** The ids of the popups that wait for their entry. */
  readonly #pendingPopups = new Set<string>()
  /** By the id of the annotation they belong to, the popups that a host's store has given back before it. */
  readonly #earlyPopups = new Map<string, AnnotationData>()
  readonly #flushPendingPopups = debounce((app: PdfViewerApp) => this.#listPendingPopups(app), BATCH_DELAY)

  get popupList(): SidebarList | null | undefined {
    return this.app?.sidebarManager.getComponentIns(TAB_KEY)
  }

  setPopupAnnotationToActive(id: string): void {
    this.#pendingActiveId = id
  }

  /** Opens the popup of a note, if it is the one asked for, as a click on the note would. */
  activeTextPopup({ id, parentId }: AnnotationData): void {
    if (!parentId || id !== this.#pendingActiveId) return
    this.app?.getAnnotationById(parentId)?.triggerEvent(new MouseEvent('click'))
  }

  async activate(): Promise<void> {
    await this.app?.readyPromise
    this.app?.sidebarManager.setActiveTabKey(TAB_KEY)
  }

  override onDocClosed(): void {
    super.onDocClosed()
    this.#flushPendingPopups.cancel()
    this.#pendingPopups.clear()
    this.#earlyPopups.clear()
    this.#pendingActiveId = ''
  }

  protected setUp(app: PdfViewerApp, closed: AbortSignal): void {
    const props = { container: app.appConfig.mainContainer, getCurrentPageNumber: () => app.page }
    app.sidebarManager.addTab({ key: TAB_KEY, label: '批注', props })
    // The tool for editing text has a tab of its own.
    if (app.UIManager.parentAnnotType !== 'TextDiff') app.sidebarManager.setActiveTabKey(TAB_KEY)
    app.addEventListener('annot-updated', (event) => this.#handleRecord(app, event), { signal: closed })
    for (const { data } of app.annotationManager.filter()) this.#handleRecord(app, { data, triggerRemote: false })
  }

  #handleRecord(app: PdfViewerApp, { data, triggerRemote }: Omit<AnnotationUpdatedEvent, 'forceRender'>): void {
    const popup = data.annotationType === AnnotationType.Popup ? data : this.#earlyPopups.get(data.id)
    this.#earlyPopups.delete(data.id)
    const isFromPeer = Boolean(app.collabService) && !triggerRemote
    if (popup) this.#handlePopupUpdated(app, popup, isFromPeer)
  }

  #handlePopupUpdated(app: PdfViewerApp, data: AnnotationData, isFromPeer: boolean): void {
    const listed = this.popupList?.getAnnotRelatedItem(data.id)
    const parent = app.annotationManager.getById(data.parentId ?? '')?.data
    if (listed) listed.annot?.update(data)
    else if (parent?.annotationType === AnnotationType.Text) {
      // A colleague's answer must not take the keyboard from what is being written here.
      if (!isFromPeer) this.activeTextPopup(data)
    } else if (parent) {
      this.#pendingPopups.add(data.id)
      this.#flushPendingPopups(app)
    } else if (data.parentId) this.#earlyPopups.set(data.parentId, data)
  }

  #listPendingPopups(app: PdfViewerApp): void {
    const isLessUrgent = (id: string) => id !== this.#pendingActiveId
    // Down the document, so that each batch finds its place below the cards that stand already.
    const pageOf = (id: string) => app.annotationManager.getById(id)?.data.pageNumber
    const ids = sortBy([...this.#pendingPopups], isLessUrgent, pageOf).slice(0, BATCH_SIZE)
    for (const id of ids) {
      this.#pendingPopups.delete(id)
      const entry = createListEntry(app, id)
      if (!entry) continue
      void this.popupList?.addAnnotRelatedItem(entry)
      const focused = app.getFocusAnnotation().find(({ data }) => data.popupId === id)
      if (id === this.#pendingActiveId) {
        this.#pendingActiveId = ''
        entry.togglePopup(true)
      } else if (focused) {
        // It had no popup yet that could have opened with it.
        entry.setAlignAnnotInfo(focused)
        entry.annot.toggleVisible(true)
      }
    }
    if (this.#pendingPopups.size > 0) this.#flushPendingPopups(app)
  }
}
