import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { makePdf } from '@tests/fixtures/makePdf'
import { wordContract } from '@tests/fixtures/officeContracts'
import type { ApiClient } from '@tests/harness/ApiClient'
import { startTestService } from '@tests/harness/startTestService'
import { PDFDocument } from 'pdf-lib'
import { expect, test } from 'vitest'
import type { CompareInfo } from '@/session/protocol/CompareInfo'

/** A PDF of some hundred KB, and a thousand times as much for whoever reads all of it. */
async function swellingPdf() {
  const document = await PDFDocument.load(await makePdf({ pages: ['价款十元'] }))
  const { context } = document
  context.register(context.flateStream(new Uint8Array(100e6).fill(32), { Type: 'ObjStm', N: 0, First: 0 }))
  return new Uint8Array(await document.save({ useObjectStreams: false }))
}

/** Makes the export, and expects that the others' calls don't wait for it. */
async function expectAside(api: ApiClient, call: string) {
  const start = performance.now()
  let isExporting = true
  const exported = api.fetch(call).finally(() => {
    isExporting = false
  })
  let longestWait = 0
  while (isExporting) {
    const asked = performance.now()
    await api.call('GET /config')
    longestWait = Math.max(longestWait, performance.now() - asked)
  }
  expect((await exported).status).toBe(200)
  expect(longestWait).toBeLessThan((performance.now() - start) / 2)
}

test('while a hostile document is being annotated, others get their answers', async () => {
  // made first: it takes seconds, in which the service would give up the client's connection
  const hostile = await swellingPdf()
  const { api } = await startTestService()
  const { file1 } = await api.compare({ left: hostile, right: hostile })
  await expectAside(api, `GET /files/${file1}/download_pdf?with_annotate=true`)
})

test('and so they do while the revision of a very long Word document is being written', async () => {
  const { api, dataDir } = await startTestService()
  const [left, right] = [wordContract(false), wordContract(true)]
  const { id } = await api.compare({ left, right, names: ['a.docx', 'b.docx'] })
  const file = join(dataDir, `comparisons/${id}/file1.docx.revision.json`)
  const revision = JSON.parse(readFileSync(file, 'utf8'))
  writeFileSync(file, JSON.stringify({ ...revision, body: Array(200).fill(revision.body).flat() }))
  const { token } = await api.call<CompareInfo>(`GET /compares/${id}`)
  await expectAside(api, `GET /compares/${id}/revision-file?token=${token}`)
})

test('and while thousands of differences are written into a workbook', async () => {
  const { api, dataDir } = await startTestService()
  const [left, right] = [await makePdf({ pages: ['价款十元'] }), await makePdf({ pages: ['价款百元'] })]
  const { id } = await api.compare({ left, right })
  const file = join(dataDir, `comparisons/${id}/result.json`)
  const result = JSON.parse(readFileSync(file, 'utf8'))
  writeFileSync(file, JSON.stringify({ ...result, differences: Array(20_000).fill(result.differences[0]) }))
  await expectAside(api, `GET /compares/${id}/excel`)
})

test('a stored file that is gone is answered without the place where it lay', async () => {
  const { api, dataDir } = await startTestService()
  const pdf = await makePdf({ pages: ['价款十元'] })
  const { id, file1 } = await api.compare({ left: pdf, right: pdf })
  rmSync(join(dataDir, `comparisons/${id}/file1.pdf`))
  await expect(api.call(`GET /files/${file1}/download`)).rejects.toMatchObject({
    httpStatus: 404,
    message: '文件不存在',
  })
})
