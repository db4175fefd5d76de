import { compareDocuments } from '@platform/service/compare/compareDocuments'
import { readPdf } from '@platform/service/documents/readPdf'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { PageDesign } from '../fixtures/pageDesigns'
import { printInChromium } from '../fixtures/printInChromium'
import { summarize } from '../fixtures/summarize'
import { fileBrowser } from './fileBrowser'

export interface PrintedText {
  paragraphs: readonly string[]
  /** The paragraph that only the second version has. */
  inserted: string
  /** The sentence whose amount changes. */
  fee: (amount: string) => string
}

let page: Promise<Page> | undefined

/** One for all prints of the running test file: a page's first print loads the fonts. */
function filePage(): Promise<Page> {
  page ??= fileBrowser().then((browser) => browser.newPage())
  return page
}

/** Prints two versions of a long text, with a paragraph inserted early and four amounts changed, and compares them. */
export async function expectChangesInPrint(
  { paragraphs, inserted, fee }: PrintedText,
  design: (texts: readonly string[]) => PageDesign,
): Promise<void> {
  const places = [0.2, 0.45, 0.7, 0.9].map((share) =>
    paragraphs.findIndex(({ length }, index) => index >= Math.floor(paragraphs.length * share) && length > 60),
  )
  const version = (first: number) =>
    paragraphs.map((own, index) => (places.includes(index) ? own + fee(`${first + places.indexOf(index)},500`) : own))
  const print = async (texts: string[], format: string) =>
    readPdf(await printInChromium(await filePage(), design(texts), format), 'a.pdf')

  const left = await print(version(11), 'A4')
  expect(left.pages.length).toBeGreaterThan(2)
  for (const format of ['A4', 'Letter']) {
    const found = summarize(compareDocuments(left, await print(version(21).toSpliced(3, 0, inserted), format)))
    const amounts = found.filter((difference) => /^(chars|cells)_change: 1\d,500>2\d,500$/.test(difference))
    const insertions = found.filter(
      (difference) => /^\w+_insert: >/.test(difference) && difference.includes(inserted.slice(0, 30)),
    )
    expect([amounts.length, insertions.length], `${format}: ${found.join('\n')}`).toEqual([4, 1])
    expect(found.length, `${format}: ${found.join('\n')}`).toBeLessThanOrEqual(7)
  }
}
