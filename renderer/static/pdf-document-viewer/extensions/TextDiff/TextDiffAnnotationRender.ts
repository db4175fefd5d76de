import type { Point, Rect } from '@viewer/core/viewerUtils'
import { TextDiffPageMarks } from './TextDiffPageMarks'

export const MarkStateClass = {
  /** The mark overlaps another. */
  OVERLAPPED_MARK: 'overlapped-mark',
  /** The mark that the pointer has brought to the front, among those that overlap. */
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

interface SchedulerOptions {
  /** The viewer's element. */
  rootEle: HTMLElement
  autoRender: boolean
  getBlockOutlines(pageNumber: number): Promise<Rect[]>
}

/** Decides when the marks of one viewer are drawn, and which of them lies in front. */
export class TextDiffAnnotationRender {
  /** False: new and changed edits wait for `startRender`. */
  autoRender: boolean
  readonly #pages = new Map<number, TextDiffPageMarks>()
  /** The edits that wait, by the id of their annotation. */
  readonly #waiting = new Map<string, { content: string; draw(): void }>()
  /** What each annotation said when it was last released, by its id. */
  readonly #released = new Map<string, string>()
  #document = new AbortController()

  constructor(private readonly options: SchedulerOptions) {
    this.autoRender = options.autoRender
  }

  /** Aborts when the document that is open now is closed. */
  get closed(): AbortSignal {
    return this.#document.signal
  }

  /** Tells whether an edit that says `content` may show its marks. If not, `draw` is called as soon as it may. */
  requestRelease(id: string, content: string, draw: () => void): boolean {
    const isReleased = this.autoRender || this.#released.get(id) === content
    if (isReleased) this.#release(id, content)
    else this.#waiting.set(id, { content, draw })
    return isReleased
  }

  /** Releases the edits that wait. Later ones wait again, unless `keepRendering`. */
  startRender(keepRendering = false): void {
    for (const [id, { content, draw }] of this.#waiting) {
      this.#release(id, content)
      draw()
    }
    this.autoRender = keepRendering
  }

  stopRender(): void {
    this.autoRender = false
  }

  /** The marks of an annotation that is gone stand in nobody's way. */
  forget({ id, pageNumber }: MarkOwner): void {
    this.#waiting.delete(id)
    this.#released.delete(id)
    this.runTask(pageNumber, async (page) => page.removeAnnotOldMarks(id))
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
    this.#released.clear()
  }

  /** Draws or removes marks. The tasks of a page run one after the other. */
  runTask(pageNumber: number, task: (page: TextDiffPageMarks) => Promise<void>): void {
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

  #release(id: string, content: string): void {
    this.#waiting.delete(id)
    this.#released.set(id, content)
  }
}
