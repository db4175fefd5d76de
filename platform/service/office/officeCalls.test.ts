import { makeDocx, paragraph, table } from '@tests/fixtures/makeDocx'
import { priceWorkbook, wordContract } from '@tests/fixtures/officeContracts'
import { typeset } from '@tests/fixtures/typeset'
import type { ApiClient } from '@tests/harness/ApiClient'
import { startTestService } from '@tests/harness/startTestService'
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { mapValues } from 'lodash-es'
import { expect, test } from 'vitest'
import type { CompareInfo } from '@/session/protocol/CompareInfo'
import { type Block, runsText } from './OfficeDocument'
import { readWord } from './word/readWord'

/** Each paragraph's text, in the order of the rows that hold it. A page's number stands there by its name. */
function textsOf(blocks: Block[]): string[] {
  return blocks.flatMap((block) =>
    block.kind === 'paragraph'
      ? runsText(block.runs.map((run) => ({ ...run, text: run.pageField ?? run.text })))
      : block.rows.flatMap(({ cells }) => cells.flatMap(({ blocks }) => textsOf(blocks))),
  )
}

function textOfFile(bytes: Uint8Array) {
  const { headers, body, footers } = readWord(bytes, 'a.docx')
  return mapValues({ headers, body, footers }, textsOf)
}

/** The reader accepts all changes, so it rejects them once insertions and deletions have traded names. */
function rejected(revision: Uint8Array) {
  const trade = (xml: string) =>
    xml.replace(/(?<=<\/?w:)(ins|del)\b/g, (name) => (name === 'ins' ? 'del' : 'ins')).replaceAll('w:delText', 'w:t')
  return zipSync(mapValues(unzipSync(revision), (bytes) => strToU8(trade(strFromU8(bytes)))))
}

async function fetchRevision(api: ApiClient, id: number) {
  const info = await api.call<CompareInfo>(`GET /compares/${id}`)
  return api.fetch(`GET /compares/${id}/revision-file?token=${info.token}`)
}

test('in the revision file, rejecting all changes gives the left text and accepting them the right', async () => {
  const { api } = await startTestService()
  const clause = [
    'The seller shall deliver the goods to the buyer',
    'within thirty days of the signing of this contract.',
  ]
  const pairs = [
    [wordContract(false), wordContract(true)],
    [
      makeDocx(
        paragraph(clause.join(' ')) + table(['a', '1'], ['b', '2'], ['gone', '3']) + paragraph('Signed,  in  full'),
      ),
      makeDocx(
        clause.map((line) => paragraph(line)).join('') +
          table(['a', '1'], ['b', '2', 'new']) +
          paragraph('Signed in full'),
      ),
    ],
  ]
  for (const [left, right] of pairs) {
    const { id } = await api.compare({
      left,
      right,
      names: ['a.docx', 'b.docx'],
      config: { ignore_punctuations: true },
    })
    const revision = new Uint8Array(await (await fetchRevision(api, id)).arrayBuffer())
    expect(textOfFile(revision)).toEqual(textOfFile(right))
    expect(textOfFile(rejected(revision))).toEqual(textOfFile(left))
  }
})

test('HTML and revision are for those who may read the comparison, and the revision needs its token too', async () => {
  const { api, signInAs } = await startTestService()
  const { id, file1 } = await api.compare({
    left: wordContract(false),
    right: wordContract(true),
    names: ['a.docx', 'b.docx'],
  })
  const { token } = await api.call<CompareInfo>(`GET /compares/${id}`)
  const calls = [`files/${file1}/download_html`, `revision-file?token=${token}`, 'revision-file?token=guessed']
  const statuses = (client: ApiClient) =>
    Promise.all(calls.map(async (call) => (await client.fetch(`GET /compares/${id}/${call}`)).status))
  expect(await statuses(api)).toEqual([200, 200, 400])
  expect(await statuses(await signInAs('stranger'))).toEqual([404, 404, 404])
})

test('a pair says how it is shown, and the calls that need a PDF refuse the other side', async () => {
  const { api } = await startTestService()
  const pdf = await typeset(['The price is 100.'])
  const mixed = await api.compare({
    left: wordContract(false),
    right: pdf,
    names: ['a.DOCX', 'b.pdf'],
    config: { is_html_compare: true },
  })
  expect(mixed.config).toEqual({})
  const modes = async (query: string) => {
    const info = await api.call<CompareInfo>(`GET /compares/${mixed.id}${query}`)
    return [info.file1_render_mode, info.file2_render_mode]
  }
  expect([await modes('?reverse=false'), await modes('?reverse=true')]).toEqual([
    ['html', 'pdf'],
    ['pdf', 'html'],
  ])
  for (const call of [
    `GET /files/${mixed.file1}/download_pdf`,
    `GET /diff/${mixed.id}/file/${mixed.file1}/download-annotation`,
    `GET /compares/${mixed.id}/files/${mixed.file2}/download_html`,
  ]) {
    await expect(api.call(call), call).rejects.toMatchObject({ httpStatus: 409 })
  }
  expect((await fetchRevision(api, mixed.id)).status).toBe(409)
  expect(await api.call(`GET /pdf/${mixed.file1}/comment`)).toEqual([])

  const books = await api.compare({
    left: priceWorkbook(false),
    right: priceWorkbook(true),
    names: ['a.xlsx', 'b.xlsx'],
  })
  expect(books.config).toEqual({ compare_result_mode: 'html' })
  const unlike = await api.compare({ left: pdf, right: priceWorkbook(true), names: ['a.pdf', 'b.xlsx'] })
  expect(unlike.err_msg).toBe('Excel 对比文件类型必须相同')
})
