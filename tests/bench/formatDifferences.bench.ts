import { expect, test } from 'vitest'
import type { DiffRecord, Rect } from '@/session/protocol/DiffRecord'
import { createAppStore } from '@/store/store'
import { median } from './median'

const TYPES = ['chars_change', 'para_insert', 'para_delete', 'cells_change', 'chars_replace', 'chars_change_kaiti']

/** Twenty differences to a page, each one to three lines long on both sides, inside one paragraph. */
function makeDifference(id: number): DiffRecord {
  const top = 60 + (id % 20) * 35.27
  const rect = (x0: number, y0: number, x1: number, y1: number): Rect => {
    const round = (value: number) => Math.round(value * 100) / 100
    return [round(x0), round(y0), round(x1), round(y1)]
  }
  const lines = Array.from({ length: 1 + (id % 3) }, (_, line) =>
    rect(90.5 + (id % 37), top + line * 11.3, 300.25 + (id % 91), top + line * 11.3 + 10.6),
  )
  const onPage = (rects: Rect[]) => ({ [`page${Math.floor(id / 20)}`]: rects })
  const paragraph = onPage([rect(72.1, top, 523.4, top + 34.1)])
  return {
    id,
    type: TYPES[id % TYPES.length],
    ...(id % 10 === 0 && { sub_diff_type: 'punctuation' }),
    left_box: onPage(lines),
    right_box: onPage(lines),
    left_outline: paragraph,
    right_outline: paragraph,
  }
}

test('formatting, grouping and freezing 20,000 differences', async () => {
  const answer = JSON.stringify(Array.from({ length: 20_000 }, (_, id) => makeDifference(id)))
  const store = createAppStore()
  const parsing: number[] = []
  const formatting: number[] = []

  for (let run = 0; run < 5; run++) {
    const start = performance.now()
    const data = JSON.parse(answer)
    const parsed = performance.now()
    await store.dispatch('pdfDiffResultModule/updateDiffState', { data })
    formatting.push(performance.now() - parsed)
    parsing.push(parsed - start)
  }

  const ratio = median(formatting) / median(parsing)
  console.log(
    `${(answer.length / 1e6).toFixed(1)} MB: JSON.parse ${median(parsing).toFixed(0)} ms, into the store ${ratio.toFixed(2)} times that`,
  )
  expect(store.state.pdfDiffResultModule.diffResult).toHaveLength(20_000)
  expect(ratio).toBeLessThan(8)
})
