import { readPdf } from '@platform/service/documents/readPdf'
import { makePdf } from '@tests/fixtures/makePdf'
import { startTestService } from '@tests/harness/startTestService'
import { expect, test } from 'vitest'
import type { SearchHit } from '@/session/api/compareResults'

const PAGES = 300
const LINES = 38

test(`a search in ${PAGES} pages`, async () => {
  const lineText = (line: number) =>
    `${line}. The ${line % LINES ? 'supplier' : 'carrier'} shall deliver the goods to the place named in the order.`
  const linesOf = (page: number) => Array.from({ length: LINES }, (_, row) => lineText(page * LINES + row + (page % 7)))
  const bytes = await makePdf({ pages: Array.from({ length: PAGES }, (_, page) => ({ lines: linesOf(page) })) })
  await readPdf(await makePdf({ pages: ['warm'] }), 'warm.pdf')

  let start = performance.now()
  await readPdf(bytes, 'a.pdf')
  const reading = performance.now() - start

  const { api } = await startTestService()
  const { id, file1 } = await api.compare({ left: bytes, right: await makePdf({ pages: ['The end.'] }) })
  start = performance.now()
  const hits = await api.call<SearchHit[]>(`GET /compares/${id}/files/${file1}/search?word=carrier&whole_word=true`)
  const ratio = (performance.now() - start) / reading

  console.log(
    `reading ${reading.toFixed(0)} ms; a search with ${hits.length} hits, answer included, ${ratio.toFixed(3)} of that`,
  )
  expect(hits).toHaveLength(PAGES)
  expect(ratio).toBeLessThan(0.1)
})
