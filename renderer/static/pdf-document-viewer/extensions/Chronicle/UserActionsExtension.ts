import type { AnnotationWidget } from '@viewer/annotations/AnnotationWidget'
import { getPointInLayer } from '@viewer/annotations/trackDrag'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import { getViewportInfo, toPagePoint, toPageRect } from '@viewer/core/viewerUtils'
import { getPageNumberOfTarget } from '@viewer/tools/drawing/eventTargets'
import { throttle } from 'lodash-es'
import { DocumentExtension } from '../DocumentExtension'
import type { DocId } from './HistoryData'
import { nowInSeconds } from './nowInSeconds'
import { ReadHistory } from './ReadHistory'
import { type RefreshToken, TokenKeeper } from './TokenKeeper'
import { type UserAction, UserActionType } from './UserAction'
import { UserActionStore } from './UserActionStore'

/** A page counts as read after this many milliseconds on it. */
const READ_DELAY = 5000
/** The least distance between two hover records, in milliseconds. */
const HOVER_INTERVAL = 300
/** The tools that lie over a page, and are no part of the document. */
const TOOLS = '.control-bar-container, .popup-container, .tags-container'

export interface UserActionsOptions {
  docId: DocId
  docName: string
  refreshToken: RefreshToken
}

/** Where and when something happened. */
type Occasion = Pick<UserAction, 'page' | 'data'>

/** Records what the user does with a document, and hands the pages that were read to the reading history. */
export default class UserActionsExtension extends DocumentExtension {
  readonly name = 'UserActions'
  readonly docId: DocId
  readonly docName: string
  readonly readHistory: ReadHistory
  readonly userActions: UserActionStore
  readonly #tokens: TokenKeeper

  constructor({ docId, docName, refreshToken }: UserActionsOptions) {
    super()
    this.docId = docId
    this.docName = docName
    this.#tokens = new TokenKeeper(refreshToken)
    this.readHistory = new ReadHistory(docId, docName, this.#tokens.getToken)
    this.userActions = new UserActionStore(docId, this.#tokens.getToken)
  }

  onAppDestroyed(): void {
    this.#tokens.stop()
  }

  protected setUp(app: PdfViewerApp, closed: AbortSignal): void {
    const untilClosed = { signal: closed }
    app.addEventListener('text-selected', (widget) => this.#recordText(UserActionType.SELECT_TEXT, widget), untilClosed)
    app.addEventListener('text-copied', ([first]) => this.#recordText(UserActionType.COPY_TEXT, first), untilClosed)
    this.#watchReading(app, closed)
    this.#watchPointer(app, closed)
    const recordNow = (action: UserActionType) => this.#record(action, { data: { start_time: nowInSeconds() } })
    recordNow(UserActionType.OPEN_DOCUMENT)
    closed.addEventListener('abort', () => recordNow(UserActionType.CLOSE_DOCUMENT))
  }

  /** A read begins when the user has stayed on a page, and is recorded when they leave it for another. */
  #watchReading(app: PdfViewerApp, closed: AbortSignal): void {
    let read: Occasion | undefined
    let timer: ReturnType<typeof setTimeout> | undefined
    const arriveAt = (pageNumber: number) => {
      const page = pageNumber - 1
      if (read?.page === page) return
      clearTimeout(timer)
      if (read) this.#recordEnd(UserActionType.READ_PAGE, read)
      read = undefined
      timer = setTimeout(() => {
        read = { page, data: { start_time: nowInSeconds() } }
        void this.#addToHistory(app, pageNumber, closed)
      }, READ_DELAY)
    }
    app.addEventListener('pagechanging', ({ pageNumber }) => arriveAt(pageNumber), { signal: closed })
    closed.addEventListener('abort', () => clearTimeout(timer))
    // No change of page leads to the one at which the document opens.
    arriveAt(app.page)
  }

  async #addToHistory(app: PdfViewerApp, pageNumber: number, closed: AbortSignal): Promise<void> {
    try {
      const text = await app.getPageText(pageNumber)
      if (text !== undefined && !closed.aborted) await this.readHistory.add(text, pageNumber - 1)
    } catch (error) {
      if (!closed.aborted) console.error(`Page ${pageNumber} could not be added to the reading history`, error)
    }
  }

  /** A hover lasts until the next one begins or the pointer leaves the pages. */
  #watchPointer(app: PdfViewerApp, closed: AbortSignal): void {
    let hover: Occasion | undefined
    const hoverAt = throttle((next?: Occasion) => {
      if (hover) this.#recordEnd(UserActionType.HOVER, hover)
      hover = next
    }, HOVER_INTERVAL)
    const recordClick = (click?: Occasion) => click && this.#record(UserActionType.CLICK, click)
    const pages = app.appConfig.viewerContainer
    const options = { capture: true, signal: closed }
    pages.addEventListener('mousemove', (event) => hoverAt(locatePointer(app, event)), options)
    pages.addEventListener('click', (event) => recordClick(locatePointer(app, event)), options)
    closed.addEventListener('abort', () => hoverAt.cancel())
  }

  #recordText(action: UserActionType, widget?: AnnotationWidget): void {
    if (!widget) return
    const { text = '' } = widget.toData()
    const box = widget.outlines.map((outline) => toPageRect(widget.outlineViewportInfo, outline))
    this.#record(action, { page: widget.pageNumber - 1, data: { text, box, start_time: nowInSeconds() } })
  }

  #recordEnd(action: UserActionType, { page, data }: Occasion): void {
    this.#record(action, { page, data: { ...data, end_time: nowInSeconds() } })
  }

  #record(action: UserActionType, occasion: Occasion): void {
    this.userActions
      .add({ action, doc_id: this.docId, ...occasion })
      .catch((error: unknown) => console.error(`The action "${action}" could not be recorded`, error))
  }
}

/** Nothing beside the pages and on the tools over them. */
function locatePointer(app: PdfViewerApp, event: MouseEvent): Occasion | undefined {
  const layer = app.getPageLayer(getPageNumberOfTarget(event.target) ?? 0)
  if (!layer || (event.target instanceof Element && event.target.closest(TOOLS))) return undefined
  const position = toPagePoint(getViewportInfo(layer.pageInfo), getPointInLayer(event, layer.div))
  if (position.some((value) => value < 0)) return undefined
  return { page: layer.pageNumber - 1, data: { position, start_time: nowInSeconds() } }
}
