import { typeset } from '@tests/fixtures/typeset'
import type { ApiClient } from '@tests/harness/ApiClient'
import { startTestService } from '@tests/harness/startTestService'
import { strFromU8, unzipSync } from 'fflate'
import { expect, test, vi } from 'vitest'
import type { ConvertTask } from '@/session/protocol/ConvertTask'
import type { Paged } from '@/session/request/types'

const PATH = '/diff/convert-pdf'
const contract = await typeset([
  '# 第一章 价款',
  '买方应在收货后三十日内付清全部价款，逾期按日支付违约金。',
  ['编号', '名称', '金额'],
  ['007', '钢材', '100'],
  ['008', '水泥', '200'],
  '本合同一式两份，双方各执一份。',
])

async function convert(
  api: ApiClient,
  type: number,
  { name = '合同.pdf', content = contract, force_ocr = false } = {},
) {
  const form = new FormData()
  form.append('type', String(type))
  form.append('force_ocr', String(force_ocr))
  form.append('file', new Blob([content]), name)
  return (await api.call<{ id: number }>(`POST ${PATH}`, form)).id
}

const list = (api: ApiClient, query = '') => api.call<Paged<ConvertTask>>(`GET ${PATH}/list?${query}`)
const allEnded = (api: ApiClient) =>
  vi.waitUntil(async () => (await list(api, 'status_list=1')).total === 0, { timeout: 90_000 })
const unzipped = async (api: ApiClient, path: string) =>
  unzipSync(new Uint8Array(await (await api.fetch(`GET ${PATH}/${path}`)).arrayBuffer()))
const textsOf = (part: Uint8Array) => [...strFromU8(part).matchAll(/>([^<\s][^<]*)</g)].map(([, text]) => text)

test('a PDF becomes Word and Excel, also over a restart, and only its owner gets the results', async () => {
  const first = await startTestService()
  const [word, again, excel] = [await convert(first.api, 2), await convert(first.api, 2), await convert(first.api, 3)]
  await first.close()
  const { api, signInAs } = await startTestService({ dataDir: first.dataDir })
  await allEnded(api)
  expect(await list(api, 'type_list=2&page=2&size=1')).toMatchObject({
    page: 2,
    total: 2,
    items: [{ id: word, name: '合同.pdf', type: 2, status: 2 }],
  })

  const cells = ['编号', '名称', '金额', '007', '钢材', '100', '008', '水泥', '200']
  const document = (await unzipped(api, `${word}/download`))['word/document.xml']
  expect(textsOf(document)).toEqual([
    '第一章 价款',
    '买方应在收货后三十日内付清全部价款，逾期按日支付违约金。',
    ...cells,
    '本合同一式两份，双方各执一份。',
  ])
  expect(strFromU8(document).match(/Heading1|<w:tr>/g)).toEqual(['Heading1', '<w:tr>', '<w:tr>', '<w:tr>'])
  expect(textsOf((await unzipped(api, `${excel}/download`))['xl/sharedStrings.xml'])).toEqual(cells)

  const batch = `batch-download?ids=${word},${again},${excel}`
  expect(Object.keys(await unzipped(api, batch))).toEqual(['合同.docx', '合同 (2).docx', '合同.xlsx'])
  await expect(api.call(`GET ${PATH}/batch-download?ids=`)).rejects.toThrow('请先选择要下载的文件')

  const stranger = await signInAs('stranger')
  expect((await list(stranger)).total).toBe(0)
  for (const path of [batch, `${word}/download`]) expect((await stranger.fetch(`GET ${PATH}/${path}`)).status).toBe(404)
})

test('what cannot be converted fails with its reason, and has nothing to download', async () => {
  const { api } = await startTestService()
  const id = await convert(api, 1, { name: '合同.docx' })
  await convert(api, 2, { force_ocr: true })
  await convert(api, 2, { content: contract.slice(0, 200) })
  await convert(api, 3, { content: await typeset(['只有一段文字。']) })
  await allEnded(api)
  expect((await list(api, 'status_list=3&desc=false')).items.map(({ err_msg }) => err_msg)).toEqual([
    '本地服务不能排版，无法将 Word 转为 PDF',
    '本地服务没有 OCR，请取消“强制 OCR”后重试',
    '“合同.pdf”已损坏，无法打开',
    '“合同.pdf”中没有找到表格',
  ])
  await expect(api.call(`GET ${PATH}/${id}/download`)).rejects.toMatchObject({ httpStatus: 409 })
})
