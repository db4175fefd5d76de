import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { makePdf } from '@tests/fixtures/makePdf'
import { GBK_PATH, makeZip, type ZipEntry } from '@tests/fixtures/makeZip'
import type { ApiClient } from '@tests/harness/ApiClient'
import { startTestService } from '@tests/harness/startTestService'
import { expect, test } from 'vitest'
import type { CompareRecord } from '@/session/protocol/CompareRecord'

const CALL = 'POST /compare/folder/compressed'
const MB = 1024 ** 2
const before = await makePdf({ pages: ['价款为100万元。'] })
const after = await makePdf({ pages: ['价款为700万元。'] })
const good = makeZip([{ name: 'a.pdf', content: before }])

const create = async (api: ApiClient) => (await api.call<{ id: number }>(CALL)).id
const list = async (api: ApiClient, query: object) =>
  (await api.call<{ items: CompareRecord[] }>('POST /compares', query)).items

function upload(api: ApiClient, id: number, left: Buffer<ArrayBuffer>, right: Buffer<ArrayBuffer>) {
  const form = new FormData()
  form.append('folder_id', String(id))
  form.append('file', new Blob([left]), '旧.zip')
  form.append('file', new Blob([right]), '新.zip')
  return api.call(`${CALL}/upload`, form)
}

async function unpacked(api: ApiClient, id: number) {
  const [{ compressed_folder }] = await list(api, { cmp_id: id, compressed_folder: true })
  if (!compressed_folder) throw new Error('Nothing was unpacked')
  return compressed_folder.folder
}

test('two archives are listed by readable names, and confirmed once, after a restart', async () => {
  const config = { compressed_file_max_size_mb: 1 }
  const first = await startTestService({ config })
  const id = await create(first.api)
  const left = makeZip([
    { name: GBK_PATH, content: before },
    { name: '旧版/大.pdf', content: Buffer.alloc(MB + 1) },
  ])
  const right = makeZip([
    { name: '附件/' },
    { name: '附件/合同乗.pdf', content: after },
    { name: '附件/合同乗.pdf', content: before },
    { name: '大.pdf', content: after },
    { name: '说明.txt' },
    { name: '__MACOSX/a.pdf' },
    { name: '附件/.hidden.pdf' },
    { name: 'link.pdf', mode: 0o120777 },
  ])
  await upload(first.api, id, left, right)
  await first.close()

  const { api, dataDir, signInAs } = await startTestService({ config, dataDir: first.dataDir })
  const [row] = await list(api, { status: 'wait_pair' })
  expect(row).toMatchObject({ id, status: 17, progress_data: null, is_compressed_folder: true, name1: '旧.zip' })
  expect(Object.keys(row).filter((key) => ['archives', 'compressed_folder'].includes(key))).toEqual([])
  const { file1, file2, matches } = await unpacked(api, id)
  const shown = [file1, file2].map(({ files }) =>
    files.map(({ name, export_file }) => (export_file ? name : `(${name})`)),
  )
  expect(shown).toEqual([
    ['合同乗.pdf', '(大.pdf)'],
    ['附件/合同乗.pdf', '附件/合同乗 (2).pdf', '大.pdf', '(说明.txt)'],
  ])
  expect(matches).toEqual([['合同乗.pdf', '附件/合同乗.pdf']])

  const [file1_path, file2_path] = [file1, file2].map(({ files }) => files[0].export_file)
  const tooMany = Array(51).fill({ file1_path, file2_path })
  for (const file_pairs of [[], [{ file1_path: '../comparison.json', file2_path }], [{ file2_path }], tooMany]) {
    await expect(api.call(`${CALL}/${id}`, { file_pairs })).rejects.toMatchObject({ httpStatus: 400 })
  }
  const file_pairs = [
    { file1_path, file2_path, file2_column: 1 },
    { file1_path, file2_path: file2.files[1].export_file },
  ]
  const stranger = await signInAs('stranger')
  await expect(stranger.call(`${CALL}/${id}`, { file_pairs })).rejects.toMatchObject({ httpStatus: 404 })
  await expect(upload(stranger, id, good, good)).rejects.toMatchObject({ httpStatus: 404 })

  await api.call(`${CALL}/${id}`, { config: { ignore_case: true }, file_pairs })
  await expect(api.call(`${CALL}/${id}`, { file_pairs })).rejects.toMatchObject({ httpStatus: 409 })
  await expect(upload(api, id, good, good)).rejects.toMatchObject({ httpStatus: 409 })
  expect(await api.ended(id)).toMatchObject({ status: 3, total_diff: 1 })
  expect(await list(api, { parent: id, desc: false })).toMatchObject([
    { name2: '附件/合同乗.pdf', total_diff: 1, config: { ignore_case: true, file2: { column: 1 } } },
    { name2: '附件/合同乗 (2).pdf', total_diff: 0 },
  ])
  expect(readdirSync(join(dataDir, 'comparisons', String(id)))).toEqual(['comparison.json'])
})

const many = (count: number, entry: Partial<ZipEntry>, extension = 'pdf') =>
  makeZip(Array.from({ length: count }, (_, index) => ({ ...entry, name: `${index}.${extension}` })))

test('a hostile archive is refused with its reason, leaves nothing behind, and can be replaced', async () => {
  const config = { folder_file_limit: 3, compressed_max_size_mb: 2 }
  const { api, dataDir } = await startTestService({ config })
  const id = await create(api)
  const stored = () => readdirSync(dataDir, { recursive: true }).sort()
  const storedBefore = stored()

  const archives: [reason: string, archive: Buffer<ArrayBuffer>][] = [
    ['不是有效的 ZIP 文件', Buffer.from(before)],
    ['已加密，请去掉密码后重新上传', many(1, { flags: 1 })],
    ['没有可比对的文档', many(1, {}, 'txt')],
    ['含有不安全的路径“/etc/a.pdf”', makeZip([{ name: '/etc/a.pdf' }])],
    ['含有不安全的路径“C:/a.pdf”', makeZip([{ name: 'C:\\a.pdf' }])],
    ['含有不安全的路径“a/../../b.pdf”', makeZip([{ name: 'a\\..\\..\\b.pdf' }])],
    ['含有超过 4096 个字符的路径', makeZip([{ name: `${'a'.repeat(5000)}.pdf` }])],
    ['文档超过 3 份', many(4, {})],
    ['条目超过 10000 个', many(10_001, {}, 'txt')],
    ['解压后超过 2MB', many(3, { content: Buffer.alloc(MB) })],
    ['“0.pdf”比它声明的更大', many(1, { content: Buffer.alloc(8 * MB), declaredSize: 100 })],
    ['“0.pdf”已损坏', many(1, { crc: 1 })],
  ]
  for (const [reason, archive] of archives) {
    const refusal = await upload(api, id, good, archive).catch((error: unknown) => error)
    expect(refusal).toMatchObject({ httpStatus: 400, message: `压缩包“新.zip”无法使用：${reason}` })
    expect(refusal).not.toHaveProperty('type')
    expect([(await api.row(id))?.status, stored()]).toEqual([16, storedBefore])
  }

  // "目录.pdf" in GBK, whose bytes would pass for UTF-8
  const contents = { name: Buffer.from('c4bfc2bc2e706466', 'hex') }
  await upload(api, id, good, makeZip([{ name: 'a.pdf', content: before }, contents, { name: GBK_PATH }]))
  const { matches, file2 } = await unpacked(api, id)
  expect([matches, file2.files[1].name]).toEqual([[['a.pdf', 'a.pdf']], '目录.pdf'])
})
