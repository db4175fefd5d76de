import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { readPdf } from '@platform/service/documents/readPdf'
import { RepeatChecker } from '@platform/service/repeat/RepeatChecker'
import { runRepeatJob } from '@platform/service/repeat/runRepeatJob'
import { fillerParagraphs, type Part, typeset } from '@tests/fixtures/typeset'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { noop, range } from 'lodash-es'
import { expect, test } from 'vitest'
import { median } from './median'

const RULE = { isExact: false, minWords: 12, minRatio: 0 }
const PARAGRAPHS_OF_A_PAGE = 9.5

/** `common` gives the paragraph or row that both have at a place, if any. */
function tender(pages: number, seed: number, common: (place: number) => Part | undefined) {
  return typeset(fillerParagraphs(pages * PARAGRAPHS_OF_A_PAGE, seed).map((own, place) => common(place) ?? own))
}

/** In milliseconds of processor time: what else the machine does would slow the longer of two works more. */
function processorTime(work: () => unknown): number {
  const start = process.cpuUsage()
  work()
  const { user, system } = process.cpuUsage(start)
  return (user + system) / 1000
}

async function timed(work: () => unknown): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

const pool = fillerParagraphs(2000, 77)
const everyTenth = (place: number) => (place % 10 === 4 ? pool[place] : undefined)
/** Lists of fifty short rows, five in 50 pages and twenty in 200. */
const priceLists = (place: number) =>
  place % 95 < 50 ? [`${place}`, pool[place].slice(0, 5), `${place * 7} 吨`, `${place * 31}.50`] : undefined

test.each([
  { name: 'a tenth copied', common: everyTenth },
  { name: 'one paragraph on every page', common: (place: number) => (place % 9 === 4 ? pool[0] : undefined) },
  { name: 'price lists copied', common: priceLists },
])('a pair of four times the pages, $name', async ({ name, common }) => {
  /** The check without the reading, which grows with the pages anyway and would hide the rest. */
  async function checkOf(pages: number) {
    const [left, right] = [
      await readPdf(await tender(pages, 1, common), 'a.pdf'),
      await readPdf(await tender(pages, 2, common), 'b.pdf'),
    ]
    const checker = new RepeatChecker()
    return () => checker.check(checker.prepare(left), checker.prepare(right), RULE)
  }
  const ratios: number[] = []
  // how a document that has been read happens to lie in memory makes a difference of a fifth, so each is read anew
  for (const _ of range(5)) {
    const [checkSmall, checkLarge] = [await checkOf(50), await checkOf(200)]
    // in turns, so that a busy moment of the machine hits both; and often, since the large one needs longer to get one
    // run without such a moment, or without a collection of garbage from all runs before
    let [small, large] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY]
    for (const _ of range(20)) {
      small = Math.min(small, processorTime(checkSmall))
      large = Math.min(large, processorTime(checkLarge))
    }
    ratios.push(large / small)
    console.log(`${name}: 50 pages ${small.toFixed(0)} ms, 200 pages ${(large / small).toFixed(2)} times that`)
  }
  expect(median(ratios)).toBeLessThan(4.5)
})

test('ten documents of 50 pages, against reading each once', async () => {
  const folder = temporaryFolder()
  const files = await Promise.all(range(10).map((seed) => tender(50, seed + 1, everyTenth)))
  const documents = files.map((bytes, place) => {
    const path = join(folder, `${place}.pdf`)
    writeFileSync(path, bytes)
    return { path, name: `${place}.pdf` }
  })
  await readPdf(files[0], 'warm.pdf')

  const reading = await timed(async () => {
    for (const bytes of files) await readPdf(bytes, 'a.pdf')
  })
  const project = { id: 1, whitelist: [pool[4]], hasBaseline: false }
  const checking = await timed(async () => {
    for (const [place, left] of documents.entries()) {
      for (const right of documents.slice(place + 1)) {
        const job = { project, rule: RULE, resultPath: join(folder, 'result.json'), isLast: place === 8 }
        await runRepeatJob({ ...job, documents: [left, right] }, noop)
      }
    }
  })
  console.log(`reading ${reading.toFixed(0)} ms, 45 pairs ${(checking / reading).toFixed(2)} times that`)
  expect(checking / reading).toBeLessThan(4)
})
