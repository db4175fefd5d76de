import type { Passage } from '../documents/Passage'
import { lineText } from '../documents/pdf/tokenizeLines'
import type { ReadDocument, RunningZone } from '../documents/ReadDocument'
import { keyOf } from '../documents/Token'

export const contentOf = ({ tokens }: Passage) => tokens.map(keyOf).join(' ')
/** Of a running text, which is one line or one picture. */
export const placeOf = ({ tokens }: Passage) => tokens[0].chars[0]

/** Tells what stands on which page of a PDF. */
export class PageTexts {
  readonly #running = new Map<string, Set<number>>()
  readonly #lines = new Map<string, Set<number>>()

  constructor(private readonly document: ReadDocument) {
    const add = (places: Map<string, Set<number>>, text: string, page: number) =>
      places.set(text, (places.get(text) ?? new Set()).add(page))
    const { page_header, page_footer, pages, runningLines } = document
    for (const text of [...page_header, ...page_footer]) add(this.#running, contentOf(text), placeOf(text).page)
    for (const [page, { blocks }] of pages.entries()) {
      for (const line of blocks.flatMap(({ lines }) => lines)) {
        add(this.#lines, lineText(line), page)
        // with the page's number, which may pass for content in the other document
        if (runningLines?.has(line)) add(this.#running, lineText(line), page)
      }
    }
  }

  runningOn(page: number | undefined, zone: RunningZone): Passage[] {
    return this.document[zone].filter((text) => placeOf(text).page === page)
  }

  /** The pages on which this is a running text. */
  pagesWith(text: Passage): number[] {
    return [contentOf(text), lineText(placeOf(text).line)].flatMap((key) => [...(this.#running.get(key) ?? [])])
  }

  /** The pages that have this line anywhere: the title of a chapter, which headers name. */
  pagesNaming(text: Passage): number[] {
    return [...(this.#lines.get(lineText(placeOf(text).line)) ?? [])]
  }
}
