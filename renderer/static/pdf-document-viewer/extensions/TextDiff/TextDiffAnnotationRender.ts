import type { Point, Rect } from '@viewer/core/viewerUtils'
import { TextDiffPageMarks } from './TextDiffPageMarks'

export const MarkStateClass = {
  /** The mark overlaps another. */
  OVERLAPPED_MARK: 'overlapped-mark',
  /** Of marks that overlap, the one that the pointer has brought to the front. */
  HIGHLIGHT: 'highlight',
  /** The one that was in front at the last click. */
  ACTIVE: 'active',
} as const

const { OVERLAPPED_MARK, HIGHLIGHT, ACTIVE } = MarkStateClass

/** An annotation whose marks are drawn. */
interface MarkOwner {
  id: string
  pageNumber: number
}

type DrawingTask = (page: TextDiffPageMarks) => Promise<void>

interface SchedulerOptions {
  /** The viewer's element. */
  rootEle: HTMLElement
  autoRender: boolean
  getBlockOutlines(pageNumber: number): Promise<Rect[]>
}

/** Decides when the marks of one viewer are drawn, and which of them lies in front. */
export class TextDiffAnnotationRender {
  /** False: tasks wait for `startRender`. */
  autoRender: boolean
  readonly #pages = new Map<number, TextDiffPageMarks>()
  /** The newest task of each annotation that waits, by its id. */
  readonly #waiting = new Map<string, { pageNumber: number; task: DrawingTask }>()
  #document = new AbortController()

  constructor(private readonly options: SchedulerOptions) {
    this.autoRender = options.autoRender
  }

  /** Aborts when the document that is open now is closed. */
  get closed(): AbortSignal {
    return this.#document.signal
  }

  addTask({ id, pageNumber }: MarkOwner, task: DrawingTask): void {
    if (this.autoRender) this.#runTask(pageNumber, task)
    else this.#waiting.set(id, { pageNumber, task })
  }

  /** Runs the tasks that wait. Later ones wait again, unless `keepRendering`. */
  startRender(keepRendering = false): void {
    for (const { pageNumber, task } of this.#waiting.values()) this.#runTask(pageNumber, task)
    this.#waiting.clear()
    this.autoRender = keepRendering
  }

  stopRender(): void {
    this.autoRender = false
  }

  /** The marks of an annotation that is gone stand in nobody's way. */
  forget({ id, pageNumber }: MarkOwner): void {
    this.#waiting.delete(id)
    this.#runTask(pageNumber, async (page) => page.removeAnnotOldMarks(id))
  }

  /** Brings the mark under a point of the unrotated page to the front. */
  checkHighlightMark(pageNumber: number, point: Point): void {
    const ids = this.#pages.get(pageNumber)?.getMarksAt(point) ?? []
    const [mark, ...others] = ids.map((id) => this.options.rootEle.querySelector(`.text-diff-mark[data-id="${id}"]`))
    if (!mark) return
    if (others.length) {
      for (const member of [mark, ...others]) {
        member?.classList.add(OVERLAPPED_MARK)
        member?.classList.remove(ACTIVE)
        member?.classList.toggle(HIGHLIGHT, member === mark)
      }
    }
    for (const element of [mark, mark.closest('.widget')]) {
      if (element?.nextSibling) element.parentNode?.append(element)
    }
  }

  cancelHighlightMarks(): void {
    for (const mark of this.options.rootEle.querySelectorAll(`.${OVERLAPPED_MARK}.${HIGHLIGHT}`)) {
      mark.classList.replace(HIGHLIGHT, ACTIVE)
    }
  }

  /** Ends the marks and the tasks of a document. */
  reset(): void {
    this.#document.abort()
    this.#document = new AbortController()
    this.#pages.clear()
    this.#waiting.clear()
  }

  #runTask(pageNumber: number, task: DrawingTask): void {
    const { closed } = this
    const page = this.#pages.get(pageNumber) ?? new TextDiffPageMarks(() => this.options.getBlockOutlines(pageNumber))
    this.#pages.set(pageNumber, page)
    page.runTask(async () => {
      try {
        if (!closed.aborted) await task(page)
      } catch (error) {
        // The questions that were under way when the document closed all fail.
        if (!closed.aborted) throw error
      }
    })
  }
}
