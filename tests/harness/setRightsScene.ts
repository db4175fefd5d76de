import { startService } from '@platform/service/startService'
import type { Share } from '@platform/service/storage/StoredComparison'
import { makeDocx, paragraph } from '@tests/fixtures/makeDocx'
import { makePdf } from '@tests/fixtures/makePdf'
import { makeZip } from '@tests/fixtures/makeZip'
import { vi } from 'vitest'
import type { TaskInfo } from '@/session/api/tasks'
import type { CompareInfo } from '@/session/protocol/CompareInfo'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import { ApiClient } from './ApiClient'
import { createRepeatProject } from './createRepeatProject'
import { writeTasks } from './writeTasks'

export const pair = {
  left: await makePdf({ pages: ['项目经理：李明'] }),
  right: await makePdf({ pages: ['项目经理：张敏'] }),
}
export const COMPANY = { full_name: '远航建设有限公司', short_names: ['远航'] }
export const SHARE_SETTINGS = { expire: 1, enable_password: true, password: 'sesame' }

const [file1, file2] = [pair.left, pair.right].map((bytes) => new File([bytes], 'a.pdf'))
const archive = new File([makeZip([{ name: 'a.pdf', content: pair.left }])], 'a.zip')

export function form(fields: Record<string, string | number | Blob>): FormData {
  const data = new FormData()
  for (const [name, value] of Object.entries(fields)) data.append(name, value instanceof Blob ? value : String(value))
  return data
}

/** A form with the two PDFs. */
export const pairForm = (fields: Record<string, string | number> = {}) => form({ ...fields, file1, file2 })
export const archivesForm = (folder_id: number) => form({ folder_id, file1: archive, file2: archive })

const make = async (api: ApiClient, call: string, body: object = {}) => (await api.call<{ id: number }>(call, body)).id

async function makeLink(api: ApiClient, id: number) {
  const { share_key } = await api.call<Share>(`POST /share/${id}`)
  await api.call(`PUT /share/${share_key}/status`, SHARE_SETTINGS)
  return share_key
}

async function makePdfPair(api: ApiClient) {
  const { id, uuid, file1: file } = await api.compare(pair)
  await api.call(`POST /pdf/${file}/comment`, { text: '问', boxes: [] })
  return { id, uuid, file, link: await makeLink(api, id) }
}

async function makeWordPair(api: ApiClient) {
  const [left, right] = ['十元', '九元'].map((text) => makeDocx(paragraph(text)))
  const { id, file1: file } = await api.compare({ left, right, names: ['a.docx', 'b.docx'] })
  const { token } = await api.call<CompareInfo>(`GET /compares/${id}`)
  return { id, file, token, link: await makeLink(api, id) }
}

/** Two archives that wait for their pairs to be confirmed. */
async function makeUnpacked(api: ApiClient) {
  const id = await make(api, 'POST /compare/folder/compressed')
  await api.call('POST /compare/folder/compressed/upload', archivesForm(id))
  const query = { cmp_id: id, compressed_folder: true }
  const folder = (await api.call<{ items: CompareRecord[] }>('POST /compares', query)).items[0].compressed_folder
    ?.folder
  const [file1_path, file2_path] = [folder?.file1, folder?.file2].map((side) => side?.files[0].export_file)
  return { id, confirmation: { file_pairs: [{ file1_path, file2_path }] } }
}

async function makeTaskPair(api: ApiClient) {
  const read = async () => (await api.call<TaskInfo>('GET /tasks/compares?taskId=1')).fileList[0]
  const { id } = await read()
  await api.call('POST /tasks/compares', pairForm({ compare_id: id }))
  await vi.waitUntil(async () => (await read()).total_diff, { timeout: 60_000 })
  return id
}

async function makeEverything(api: ApiClient) {
  // first, so that it has ended when the comparisons behind it have
  const conversion = await make(api, 'POST /diff/convert-pdf', form({ type: 2, file: file1 }))
  const folder = await make(api, 'POST /compare/create-folder', { folder1: '旧', folder2: '新' })
  const inFolder = await api.upload({ ...pair, fields: { parent: folder } })
  const { project, pairs } = await createRepeatProject(api, { 'A.pdf': pair.left, 'B.pdf': pair.right })
  const order = { content: '问题', source: 3, order_type: 1 }
  await api.fetchMaker('POST /v1/work-orders', order)
  return {
    conversion,
    folder,
    inFolder,
    project: project.id,
    inProject: pairs[0],
    pdf: await makePdfPair(api),
    word: await makeWordPair(api),
    unpacked: await makeUnpacked(api),
    inTask: await makeTaskPair(api),
    company: await make(api, 'POST /company-names', COMPANY),
    /** Made beforehand, and still without documents. */
    waiting: {
      pair: await make(api, 'POST /compares/new'),
      archives: await make(api, 'POST /compare/folder/compressed'),
      project: await make(api, 'POST /similarity/projects', { name: '二期' }),
    },
  }
}

/**
 * Fills a data folder with one thing of every kind that a user can have, all of them the local user's. The task, the
 * test set, the work order and the bill have the number 1. What can be shared is, with "reader".
 */
export async function setRightsScene(dataDir: string) {
  writeTasks({ '甲/审批/合同.pdf': pair.left }, dataDir)
  const service = await startService({ dataDir, adminPassword: 'admin' })
  try {
    const api = await new ApiClient(service.url).signIn()
    const things = await makeEverything(api)
    const { pdf, word, folder, unpacked, waiting } = things
    const reader = service.accounts.create({ origin_id: 'reader' }, 'reader')
    for (const id of [pdf.id, word.id, folder, unpacked.id, waiting.pair, waiting.archives]) {
      await api.call(`PUT /user-share/compares/${id}`, { shared_users: [reader.id] })
    }
    service.staff.addBill({ uid: 1, amount: 10 })
    await (await new ApiClient(service.url).signIn('admin')).call(`POST /datasets/${pdf.id}/feedback/push`, {})
    return { ...things, colleague: service.accounts.create({ origin_id: 'li', config: { email: 'li@a.cn' } }).id }
  } finally {
    await service.close()
  }
}

export type RightsScene = Awaited<ReturnType<typeof setRightsScene>>
