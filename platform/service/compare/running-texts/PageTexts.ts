import type { LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { cutIntoBands, place } from '@platform/pdf-engine/layout/whiteSpace'
import { once } from 'lodash-es'
import type { Passage } from '../../documents/Passage'
import { titleWording } from '../../documents/pdf/titleWording'
import type { ReadDocument, RunningZone } from '../../documents/ReadDocument'
import { keyOf } from '../../documents/Token'

export const contentOf = ({ tokens }: Passage) => tokens.map(keyOf).join(' ')
/** Where a running text begins. */
export const placeOf = ({ tokens }: Passage) => tokens[0].chars[0]
/** A line's text with its page number. Characters without a code are known by their shapes, which are the same in both documents. */
const wordingOf = ({ chars }: LayoutLine) => chars.map(({ text, shape }) => shape ?? text).join('')

/** The pages on which each text stands. */
function toPlaces(texts: Iterable<[text: string, page: number]>): Map<string, Set<number>> {
  const places = new Map<string, Set<number>>()
  for (const [text, page] of texts) places.set(text, (places.get(text) ?? new Set()).add(page))
  return places
}

/** Tells what stands on which page of a PDF. */
export class PageTexts {
  readonly #running: Map<string, Set<number>>
  readonly #titles = once(() => toPlaces(this.#rowWordings()))

  constructor(private readonly document: ReadDocument) {
    const { page_header, page_footer, runningLines } = document
    this.#running = toPlaces([
      ...[...page_header, ...page_footer].map((text): [string, number] => [contentOf(text), placeOf(text).page]),
      // what is a page's number here may pass for content in the other document
      ...this.#wordings((line) => Boolean(runningLines?.has(line))),
    ])
  }

  runningOn(page: number | undefined, zone: RunningZone): Passage[] {
    return this.document[zone].filter((text) => placeOf(text).page === page)
  }

  /** Whether this is a running text of a page. */
  isOn(text: Passage, page: number | undefined): boolean {
    return page !== undefined && this.#placesOf(text).some((pages) => pages.has(page))
  }

  /** The pages on which this is a running text. */
  pagesWith(text: Passage): number[] {
    return this.#placesOf(text).flatMap((pages) => [...pages])
  }

  /** The pages that have this line anywhere: the title of a chapter, which headers name. */
  pagesNaming(text: Passage): number[] {
    return [...(this.#titles().get(titleWording([placeOf(text).line])) ?? [])]
  }

  #placesOf(text: Passage): Set<number>[] {
    return [contentOf(text), wordingOf(placeOf(text).line)].flatMap((key) => this.#running.get(key) ?? [])
  }

  #rowWordings(): [string, number][] {
    return this.document.pages.flatMap(({ blocks }, page) => {
      const lines = blocks.flatMap((block) => block.lines)
      const rows = cutIntoBands(lines.map(place)).map(({ items }) => items.map(({ line }) => line))
      return [...lines.map((line) => [line]), ...rows].map((row): [string, number] => [titleWording(row), page])
    })
  }

  #wordings(isWanted: (line: LayoutLine) => boolean): [string, number][] {
    return this.document.pages.flatMap(({ blocks }, page) =>
      blocks
        .flatMap(({ lines }) => lines)
        .filter(isWanted)
        .map((line): [string, number] => [wordingOf(line), page]),
    )
  }
}
