import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { ViewerEventBus } from '@viewer/core/library/ViewerEventBus'
import { ViewerEventName } from '@viewer/core/viewerUtils'
import type { AnnotationElement } from './AnnotationElement'

export interface AnnotationEntry {
  /** The caller's own object, not a copy. */
  data: AnnotationData
  /** Null until a page has drawn the record. */
  el: AnnotationElement | null
}

/**
 * All annotations of one viewer, in the order in which they were first stored. It draws nothing: it announces every
 * change on the application bus, and listeners do the drawing.
 */
export class AnnotationManager {
  readonly #entries = new Map<string, AnnotationEntry>()
  /** Pages whose own annotations have been asked of the document. */
  readonly #loadedPages = new Set<number>()
  /** Pages of which these have arrived. */
  readonly #completePages = new Set<number>()
  /** Removals under way. Replies and popups come from documents, where they may refer to each other in a circle. */
  readonly #removing = new Set<string>()
  #resetCount = 0
  readonly on: ViewerEventBus['on']
  readonly off: ViewerEventBus['off']

  constructor(readonly eventBus: ViewerEventBus) {
    this.on = eventBus.on.bind(eventBus)
    this.off = eventBus.off.bind(eventBus)
  }

  /** Changes when the document does: whoever waited for annotations can tell that they are no longer wanted. */
  get resetCount(): number {
    return this.#resetCount
  }

  setData(data: AnnotationData, triggerRemote = true, forceRender = true): void {
    const entry = this.#entries.get(data.id)
    if (entry) entry.data = data
    else this.#entries.set(data.id, { data, el: null })
    this.eventBus.dispatch(ViewerEventName.ANNOT_UPDATED, { data, forceRender, triggerRemote })
  }

  setAnnot(element: AnnotationElement): void {
    const entry = this.#entries.get(element.id)
    if (entry) entry.el = element
  }

  getById(id: string): AnnotationEntry | undefined {
    return this.#entries.get(id)
  }

  getByPage(pageNumber: number): AnnotationEntry[] {
    return this.filter(({ data }) => data.pageNumber === pageNumber)
  }

  /** In the order of the thread, whatever that was in which a host gave them back. */
  getReplies({ replyIds = [] }: AnnotationData): AnnotationData[] {
    return replyIds.flatMap((id) => this.#entries.get(id)?.data ?? [])
  }

  getAnnotsNotCustom(pageNumber: number): AnnotationEntry[] {
    return this.getByPage(pageNumber).filter(({ data }) => !data.customType)
  }

  /** The parts of an annotation that spans pages are the records that share its popup. */
  getCrossPageRelatedAnnotIds(id: string, includeSelf = false): string[] {
    const popupId = this.#entries.get(id)?.data.popupId
    const others = popupId ? this.filter(({ data }) => data.popupId === popupId && data.id !== id) : []
    const ids = others.map(({ data }) => data.id)
    return includeSelf ? [id, ...ids] : ids
  }

  /** Removes the annotation with its parts on other pages, its replies and its popup. */
  remove(id: string, triggerRemote = true): boolean {
    const entry = this.#entries.get(id)
    if (!entry || this.#removing.has(id)) return false
    this.#removing.add(id)
    try {
      for (const partId of this.getCrossPageRelatedAnnotIds(id)) this.#removePart(partId, triggerRemote)
      // The entry stays until its replies are gone: their listeners find the popup through it.
      this.#announceWithReplies(entry.data, triggerRemote)
      if (entry.data.popupId) this.remove(entry.data.popupId, triggerRemote)
      this.#entries.delete(id)
    } finally {
      this.#removing.delete(id)
    }
    entry.el?.destroy()
    return true
  }

  removeByType(type: string): void {
    for (const { data } of this.filter()) {
      if (data.customType === type || data.subtype === type) this.remove(data.id)
    }
  }

  removeAll(): void {
    for (const id of this.#entries.keys()) this.remove(id)
  }

  filter(predicate?: (entry: AnnotationEntry) => unknown): AnnotationEntry[] {
    const entries = [...this.#entries.values()]
    return predicate ? entries.filter(predicate) : entries
  }

  forEach(callback: (entry: AnnotationEntry, id: string) => void): void {
    for (const [id, entry] of this.#entries) callback(entry, id)
  }

  /** Gives the focus to all parts of the element's annotation and takes it from every other. */
  setFocus(element: AnnotationElement): void {
    if (!element.autoFocusOnEnter && !element.autoFocusOnClick) return
    const { popupId } = element.data
    for (const { el } of this.#entries.values()) {
      if (el && el !== element) el.focus = Boolean(popupId) && el.data.popupId === popupId
    }
  }

  has(id: string, hasInstance = false): boolean {
    const entry = this.#entries.get(id)
    return Boolean(hasInstance ? entry?.el : entry)
  }

  setRendered(pageNumber: number, rendered = true): void {
    if (rendered) this.#loadedPages.add(pageNumber)
    else this.#loadedPages.delete(pageNumber)
  }

  hasRendered(pageNumber: number): boolean {
    return this.#loadedPages.has(pageNumber)
  }

  setComplete(pageNumber: number): void {
    this.#completePages.add(pageNumber)
  }

  /** Whether the document's own annotations of the page are here too. */
  isComplete(pageNumber: number): boolean {
    return this.#completePages.has(pageNumber)
  }

  /** Forgets everything without a word: the pages that showed it are discarded at the same time. */
  reset(): void {
    this.#entries.clear()
    this.#loadedPages.clear()
    this.#completePages.clear()
    this.#resetCount += 1
  }

  destroy(): void {
    this.reset()
  }

  #removePart(id: string, triggerRemote: boolean): void {
    const part = this.#entries.get(id)
    if (!part || this.#removing.has(id)) return
    this.#entries.delete(id)
    this.#announceWithReplies(part.data, triggerRemote)
    part.el?.destroy()
  }

  #announceWithReplies(data: AnnotationData, triggerRemote: boolean): void {
    this.eventBus.dispatch(ViewerEventName.ANNOT_REMOVED, { data, triggerRemote })
    for (const replyId of data.replyIds ?? []) this.remove(replyId, triggerRemote)
  }
}
