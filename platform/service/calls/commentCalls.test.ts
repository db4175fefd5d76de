import { makePdf } from '@tests/fixtures/makePdf'
import type { ApiClient } from '@tests/harness/ApiClient'
import { startTestService } from '@tests/harness/startTestService'
import { PDFDict, PDFDocument, PDFHexString, PDFName } from 'pdf-lib'
import { expect, test } from 'vitest'
import type { FileComment } from '@/session/protocol/FileComment'

const [a, b, c] = await Promise.all(['价款十元', '价款九元', '价款八元'].map((text) => makePdf({ pages: [text] })))
const boxes = [{ page: 0, box: [70, 60, 120, 75] }]

const threadsOf = (api: ApiClient, file?: number) => api.call<FileComment[]>(`GET /pdf/${file}/comment`)
const textsOf = async (api: ApiClient, file?: number) =>
  (await threadsOf(api, file)).map(({ content }) => content.map(({ text }) => text))

async function exported(api: ApiClient, file: number | undefined, id: number) {
  const answer = await api.fetch(`GET /files/${file}/download_pdf?with_annotate=true&cmp_id=${id}`)
  const notes = (await PDFDocument.load(await answer.arrayBuffer())).getPage(0).node.Annots()
  return notes
    ?.asArray()
    .map((_, at) => notes.lookup(at, PDFDict).lookup(PDFName.of('Contents'), PDFHexString).decodeText())
}

test('a comment follows the file’s bytes into other comparisons, and goes with its own', async () => {
  const { api } = await startTestService()
  const first = await api.compare({ left: a, right: b })
  const second = await api.compare({ left: c, right: a })
  await api.call(`POST /pdf/${first.file1}/comment`, { text: '问', boxes })
  const [{ id }] = await threadsOf(api, second.file2)
  await api.call(`POST /pdf/${second.file2}/comment/${id}`, { text: '答' })

  const content = [
    { text: '问', cmp_id: first.id, ufid: second.file2 },
    { text: '答', cmp_id: second.id, ufid: second.file2 },
  ]
  expect(await threadsOf(api, second.file2)).toMatchObject([{ boxes, content }])
  expect(await textsOf(api, second.file1)).toEqual([])
  expect(await exported(api, second.file2, second.id)).toEqual([expect.stringMatching(/^[^问]*答$/)])

  await api.call(`POST /compares/${first.id}`)
  expect(await threadsOf(api, second.file2)).toMatchObject([{ boxes, content: [content[1]] }])
})

test('an answer to a comment that has been removed never falls on a later one', async () => {
  const first = await startTestService()
  const { file1 } = await first.api.compare({ left: a, right: b })
  const { id: other, file1: otherFile } = await first.api.compare({ left: a, right: c })
  await first.api.call(`POST /pdf/${otherFile}/comment`, { text: '删去此条', boxes })
  const [{ id, content }] = await threadsOf(first.api, file1)
  await first.api.call(`POST /compares/${other}`)
  await first.close()

  const { api } = await startTestService({ dataDir: first.dataDir })
  await api.call(`POST /pdf/${file1}/comment`, { text: '保留此条', boxes })
  const stale = `/pdf/${file1}/comment/${id}`
  for (const call of [`POST ${stale}`, `DELETE ${stale}/content/${content[0].id}`])
    expect((await api.fetch(call, { text: '同意' })).status).toBe(404)
  expect(await textsOf(api, file1)).toEqual([['保留此条']])
})

test('others see the entries of comparisons they may read, and change only their own', async () => {
  const service = await startTestService()
  const [{ api }, li, admin] = [service, await service.signInAs('li'), await service.signInAs('admin')]
  const [mine, theirs] = [await api.compare({ left: a, right: b }), await li.compare({ left: a, right: b })]
  await api.call(`POST /pdf/${mine.file1}/comment`, { text: '底价八元', boxes })
  const [{ id, content }] = await threadsOf(api, mine.file1)
  const entry = (file?: number) => `/pdf/${file}/comment/${id}/content/${content[0].id}`

  expect(await textsOf(li, theirs.file1)).toEqual([])
  expect((await li.fetch(`POST /pdf/${theirs.file1}/comment/${id}`, { text: '答' })).status).toBe(404)
  expect((await li.fetch(`DELETE ${entry(theirs.file1)}`)).status).toBe(404)
  expect((await admin.fetch(`PUT ${entry(mine.file1)}`, { text: '改' })).status).toBe(409)
  expect((await admin.fetch(`DELETE ${entry(mine.file1)}`)).status).toBe(409)
  expect(await textsOf(admin, theirs.file1)).toEqual([['底价八元']])
})
