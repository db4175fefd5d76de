import * as Automerge from '@automerge/automerge'
import { createPageRecord } from '@viewer/application/exportPdf/CollaborationObjects'
import type { CollaborationExtension } from '@viewer/application/extensions/KnownExtensions'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { generateHexId } from '@viewer/core/viewerUtils'
import { isMatch } from 'lodash-es'
import { DocumentExtension } from '../DocumentExtension'
import {
  addToPageRecord,
  type CollabPageRecord,
  createSharedDocument,
  isContested,
  isListed,
  isPageRecord,
  isShareable,
  readPageRecord,
  readRecord,
  removeFromPageRecord,
  type SharedDocument,
  type SharedObjects,
  toPageKey,
} from './sharedDocument'
import { collectUpdate, getShareableRecords, showUpdate, type ViewerUpdate } from './viewerUpdates'

/** Bytes as a transport may hand them over. */
type Bytes = ArrayLike<number> | ArrayBuffer

export interface CollabOptions {
  /** Receives every change made in this viewer, to pass it on to the other peers. */
  onUpdate?(changes: Uint8Array[]): void
  debug?: boolean
}

export interface SavedCollabState {
  /** Automerge's `save` of some peer's `collabState`. */
  doc: Bytes
  /** The changes made since. */
  commits?: readonly Bytes[]
}

/** Keeps the annotations of several viewers in step. The host carries the changes, in any order and any number of times. */
export default class CollabService extends DocumentExtension implements CollaborationExtension {
  readonly name = 'collaboration'
  broadcastLocalChanges: (changes: Uint8Array[]) => void
  actorId = generateHexId()
  /** A new object after every change. It outlasts its PDF until the next one is shown. */
  collabState: SharedDocument = createSharedDocument(this.actorId)
  /** The changes of other peers are shown only after `initState`. */
  collabInit = false
  #isOfClosedPdf = false

  constructor(readonly options: CollabOptions = {}) {
    super()
    this.broadcastLocalChanges = options.onUpdate ?? (() => {})
  }

  get debug(): boolean | undefined {
    return this.options.debug
  }

  // Life

  protected setUp(app: PdfViewerApp, closed: AbortSignal): void {
    if (this.#isOfClosedPdf) {
      this.actorId = generateHexId()
      this.collabState = createSharedDocument(this.actorId)
      this.#isOfClosedPdf = false
    }
    const untilClosed = { signal: closed }
    app.addEventListener('annot-updated', (e) => e.triggerRemote && this.applyLocalUpdate(e.data, true), untilClosed)
    app.addEventListener(
      'annot-removed',
      (e) => e.triggerRemote && this.applyLocalRemove(e.data.id, e.data),
      untilClosed,
    )
    closed.addEventListener('abort', () => {
      this.#isOfClosedPdf = true
      this.collabInit = false
    })
  }

  /** Accepted from hosts. The shared document starts anew by itself, with the next PDF. */
  reset(): void {}

  /** Joins the others' document. What was done here before is kept, and handed out again for those who missed it. */
  initState({ doc, commits = [] }: SavedCollabState): void {
    // `open` resolves a moment before the viewer announces the next PDF, and it is that one which the host means.
    if (this.#isOfClosedPdf && this.app?.pdfDocument) this.onDocCreated()
    const saved = Automerge.load<SharedDocument>(new Uint8Array(doc))
    const later = commits.map(readChange)
    const unsaved = Automerge.getAllChanges(this.collabState)
      .map(readChange)
      .filter(({ actor, hash }) => actor === this.actorId && !Automerge.hasHeads(saved, [hash]))
    const formerKeys = Object.keys(this.collabState.objects)

    this.collabInit = false
    this.#applyChanges([...Automerge.getAllChanges(saved), ...later.map(({ bytes }) => bytes)])
    if (this.#isOfClosedPdf) return
    const { objects } = this.collabState
    this.syncWithLocalState(this.collectFromRemoteUpdate([...formerKeys, ...Object.keys(objects)], objects))
    this.collabInit = true
    for (const { bytes } of unsaved) this.emitLocalChanges(bytes)
  }

  // From this viewer to the others

  /** Shares a record; without `incremental`, only its id on the page's list, which is enough for what the file has. */
  applyLocalUpdate(data: AnnotationData, incremental = false): 0 | 1 {
    if (data.avatar) data.avatar = ''
    if (!isShareable(data)) return 1
    const popup = this.app?.annotationManager.getById(data.popupId ?? '')?.data
    return this.#change('update data', (objects) => {
      const page = data.id in objects ? undefined : this.#ensurePageRecord(objects, data.pageNumber)
      if (page) addToPageRecord(page, data)
      if (!incremental) return
      objects[data.id] = JSON.stringify(data)
      // A change outlives another peer's deletion at the same time, and without its popup no comment could be read.
      if (popup) objects[popup.id] = JSON.stringify(popup)
    })
  }

  applyLocalRemove(_id: string, data: AnnotationData): void {
    if (!isShareable(data)) return
    this.#change('remove-data', (objects) => {
      if (data.id in objects) delete objects[data.id]
      const page = this.#ensurePageRecord(objects, data.pageNumber)
      if (page) removeFromPageRecord(page, data.id)
    })
  }

  emitLocalChanges(change?: Uint8Array): void {
    try {
      if (change) this.broadcastLocalChanges([change])
    } catch (error) {
      console.error('A change could not be passed on', error)
    }
  }

  #change(message: string, edit: (objects: SharedObjects) => void): 0 | 1 {
    const before = this.collabState
    this.collabState = Automerge.change(before, message, ({ objects }) => edit(objects))
    if (this.collabState === before) return 0
    this.emitLocalChanges(Automerge.getLastLocalChange(this.collabState))
    return 1
  }

  /** A viewer that has not read the file's annotations of the page makes no list: it would delete them for all. */
  #ensurePageRecord(objects: SharedObjects, pageNumber: number): CollabPageRecord | undefined {
    const { app } = this
    const key = toPageKey(pageNumber)
    const knowsPage = app?.annotationManager.isComplete(pageNumber) && !app.AppOptions.get('disableDocAnnotation')
    if (app && knowsPage && !(key in objects)) {
      const record = createPageRecord(pageNumber - 1)
      for (const data of getShareableRecords(app.annotationManager, pageNumber)) addToPageRecord(record, data)
      objects[key] = record
    }
    const record = objects[key]
    return isPageRecord(record) ? record : undefined
  }

  // From the others to this viewer

  /** Throws, and applies none of them, when some bytes are no change. */
  onReceiveRemoteChanges(changes: readonly Bytes[], includeOwn = false): void {
    const wanted = changes.map(readChange).filter(({ actor }) => includeOwn || actor !== this.actorId)
    if (!wanted.length) return
    const keys = this.#applyChanges(wanted.map(({ bytes }) => bytes))
    if (this.collabInit) this.syncWithLocalState(this.collectFromRemoteUpdate(keys, this.collabState.objects))
  }

  collectRemoteUpdate(): ViewerUpdate {
    const { objects } = this.collabState
    return this.collectFromRemoteUpdate(Object.keys(objects), objects)
  }

  collectFromRemoteUpdate(changedKeys: Iterable<string>, after: SharedObjects): ViewerUpdate {
    return this.app ? collectUpdate(after, changedKeys, this.app.annotationManager) : { added: [], removed: [] }
  }

  syncWithLocalState(update: Partial<ViewerUpdate>): void {
    if (this.app) showUpdate(this.app, update)
  }

  /** Gives the keys of `objects` that may have changed. */
  #applyChanges(changes: Uint8Array[]): string[] {
    const patched: string[] = []
    const patchCallback = (patches: Automerge.Patch[]) => {
      for (const { path } of patches) if (path.length > 1) patched.push(String(path[1]))
    }
    this.collabState = Automerge.applyChanges(this.collabState, changes, { patchCallback })[0]
    const { objects } = this.collabState
    // No patch tells of a change within a page record that has lost to another, or of a third value that has. What the
    // viewer has already, perhaps with more replies than its record lists, is left alone: the user may be dragging it.
    const isShown = (key: string) => {
      const shown = this.app?.annotationManager.getById(key)?.data
      return shown && isMatch(shown, readRecord(objects, key) ?? {})
    }
    const contested = Object.keys(objects).filter((key) => isContested(objects, key) && !isShown(key))
    return [...patched, ...contested]
  }

  // What the viewer and the host ask

  cloneState(): SharedObjects {
    return structuredClone(Automerge.toJS(this.collabState).objects)
  }

  getPageRef(pageNumber: number): CollabPageRecord | undefined {
    return this.#isOfClosedPdf ? undefined : readPageRecord(this.collabState.objects, toPageKey(pageNumber))
  }

  hasAnnotation({ id }: AnnotationData, pageRecord: CollabPageRecord): boolean {
    return isListed(pageRecord, id)
  }
}

function readChange(given: Bytes) {
  const bytes = new Uint8Array(given)
  const { actor, hash } = Automerge.decodeChange(bytes)
  return { bytes, actor, hash }
}
