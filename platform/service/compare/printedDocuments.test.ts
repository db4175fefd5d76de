import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { ROOT } from '@scripts/paths'
import { PAGE_DESIGNS } from '@tests/fixtures/pageDesigns'
import { printInChromium } from '@tests/fixtures/printInChromium'
import { summarize } from '@tests/fixtures/summarize'
import { fileBrowser } from '@tests/harness/fileBrowser'
import type { Browser, Page } from 'playwright-core'
import { beforeAll, describe, expect, test } from 'vitest'
import { readPdf } from '../documents/readPdf'
import { compareDocuments } from './compareDocuments'

const read = (path: string) => readFileSync(join(ROOT, path), 'utf8')

const TEXTS = [
  {
    language: 'English',
    paragraphs: read('node_modules/pdfjs-dist/LICENSE')
      .split(/\n\s*\n/)
      .map((text) => text.trim().replace(/\s+/g, ' '))
      // an address cannot be broken, and would run out of its column
      .filter((text) => text && !text.includes('://')),
    inserted:
      'Neither party may assign its rights under these terms without the prior written consent of the other, except to a successor of its whole business.',
    fee: (amount: string) => ` The fee is ${amount} euros.`,
  },
  {
    language: 'Chinese',
    paragraphs: read('scripts/demo/contract.txt')
      .split('\n')
      .map((line) =>
        line
          .replace(/^[-+] /, '')
          .replace(/^#+ /, '')
          .replace(/\{(.*?)\/.*?\}/g, '$1'),
      )
      .filter((line) => /^[^|~@-]/.test(line)),
    inserted:
      '任何一方未经对方书面同意，不得将本协议项下的权利或者义务转让给第三人，但因合并、分立而发生的承继除外；受让人应当书面承诺遵守全部约定。',
    fee: (amount: string) => `费用为${amount}元。`,
  },
]

let browser: Browser
let page: Page
beforeAll(async () => {
  browser = await fileBrowser()
  page = await browser.newPage()
}, 120_000)

describe.each(TEXTS)('a long text in $language, with a paragraph inserted early and four amounts changed', (text) => {
  const places = [0.2, 0.45, 0.7, 0.9].map((share) =>
    text.paragraphs.findIndex(
      ({ length }, index) => index >= Math.floor(text.paragraphs.length * share) && length > 60,
    ),
  )
  const version = (first: number) =>
    text.paragraphs.map((own, index) =>
      places.includes(index) ? own + text.fee(`${first + places.indexOf(index)},500`) : own,
    )

  test.each(Object.entries(PAGE_DESIGNS))('set with %s', { timeout: 120_000 }, async (_, design) => {
    const print = async (texts: string[], format: string) =>
      readPdf(await printInChromium(page, design(texts), format), 'a.pdf')
    const left = await print(version(11), 'A4')
    expect(left.pages.length).toBeGreaterThan(2)
    for (const format of ['A4', 'Letter']) {
      const found = summarize(compareDocuments(left, await print(version(21).toSpliced(3, 0, text.inserted), format)))
      const amounts = found.filter((difference) => /^(chars|cells)_change: 1\d,500>2\d,500$/.test(difference))
      const insertions = found.filter(
        (difference) => /^\w+_insert: >/.test(difference) && difference.includes(text.inserted.slice(0, 30)),
      )
      expect([amounts.length, insertions.length], `${format}: ${found.join('\n')}`).toEqual([4, 1])
      expect(found.length, `${format}: ${found.join('\n')}`).toBeLessThanOrEqual(7)
    }
  })
})
