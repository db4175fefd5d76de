/*
 * Checks who may read and who may change a comparison by sending tables of calls to a running test
 * service and comparing the statuses. A scene is first built as the local user and partly shared;
 * then the same calls go out as the owner, an administrator, a reader or a stranger. 409 stands
 * for something the caller may see but not do, 404 for something that does not exist for them. Two
 * further tests cover the right to create comparisons, both when it is missing from the start and
 * when it is withdrawn later.
 */
import { makePdf } from '@tests/fixtures/makePdf'
import type { ApiClient } from '@tests/harness/ApiClient'
import { startTestService } from '@tests/harness/startTestService'
import { expect, test } from 'vitest'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import type { Share } from './storage/StoredComparison'

/**
 * The two documents differ in a single digit, 100 against 700. Both are made once, when the module
 * loads, and serve all the tests.
 */
const pair = {
  left: await makePdf({ pages: ['价款为100万元。'] }),
  right: await makePdf({ pages: ['价款为700万元。'] }),
}

const COMPANY = { full_name: '远航建设有限公司', short_names: ['远航'] }

/**
 * Builds the body of an upload. The right-hand document is filled in as `file2` unless the fields
 * bring their own, so callers name just what varies. Numbers become strings, while a Blob has to
 * stay one to be sent as a file.
 */
function form(fields: Record<string, string | number | Blob>): FormData {
  const data = new FormData()
  for (const [name, value] of Object.entries({ file2: new Blob([pair.right]), ...fields })) {
    data.append(name, value instanceof Blob ? value : String(value))
  }
  return data
}

/** What the local user owns, and has shared with "reader". */
async function setScene(api: ApiClient, readerId: number) {
  // These calls run as the owner. `file` is the left-hand document, to which the comments and the
  // file calls of both tables refer.
  const { id, uuid, file1: file } = await api.compare(pair)
  const waiting = (await api.call<{ id: number }>('POST /compares/new', {})).id
  const folder = (await api.call<{ id: number }>('POST /compare/create-folder', { folder1: '旧', folder2: '新' })).id
  const inFolder = await api.upload({ ...pair, fields: { parent: folder } })
  // The comparison inside the folder has to be over before the tables read from the scene or
  // change it.
  await api.ended(folder)
  // This is the first comment on the file, and the tables count on it: `changes` answers comment
  // 1, and its entry 3 follows this text and the second comment's.
  await api.call(`POST /pdf/${file}/comment`, { text: '问', boxes: [] })
  const { share_key } = await api.call<Share>(`POST /share/${id}`)
  // `inFolder` is left out on purpose of the check: a reader who gets 200 for it in `reads` must
  // have gained that through the shared folder.
  for (const shared of [id, waiting, folder])
    await api.call(`PUT /user-share/compares/${shared}`, { shared_users: [readerId] })
  const company = (await api.call<{ id: number }>('POST /company-names', COMPANY)).id
  return { company, id, uuid, file, waiting, folder, inFolder, share_key }
}

/**
 * Derived from `setScene`, so an id added to its result can be used in both tables without a
 * second declaration.
 */
type Scene = Awaited<ReturnType<typeof setScene>>
type Calls = [call: string, body?: object][]

// Every call that names a comparison of two PDFs, or something of it, stands in one of these two tables. Those of Word
// files, archives, conversions, repeat checks, orders and bills meet a stranger in the tests beside their calls.

const reads = ({ id, uuid, file, folder, inFolder }: Scene): Calls => [
  [`GET /compares/${id}`],
  [`GET /compares/${uuid}`],
  [`GET /compares/${inFolder}`],
  [`GET /otm-common/compares?container_id=${folder}`],
  [`GET /compares/${id}/data`],
  [`POST /compares/${id}/contexts`, { diff_ids: [1] }],
  [`GET /compares/${id}/files/${file}/syllabus`],
  [`GET /compares/${id}/files/${file}/search?word=a`],
  [`GET /compares/${id}/files/${file}/pages/0/chars`],
  [`GET /compares/${id}/files/${file}/pages/0/prediction`],
  [`POST /compares/${id}/elements-compare`, { lindex: 0, rindex: 0 }],
  [`GET /compares/${id}/same-file-compares`],
  [`GET /compares/${id}/excel`],
  [`GET /compare/${id}/disregard`],
  [`GET /files/${file}/download`],
  [`GET /files/${file}/download_pdf`],
  [`GET /files/${file}/download_pdf?with_annotate=true`],
  [`GET /diff/${id}/file/${file}/check-download-annotation`],
  [`GET /diff/${id}/file/${file}/download-annotation`],
  [`GET /pdf/${file}/comment`],
  [`GET /user-share/compares/${id}`],
  ['POST /compare', form({ file1_id: `${id}-${file}` })],
]

/** In an order in which all of them can succeed. */
const changes = ({ id, file, waiting, folder, share_key }: Scene): Calls => [
  [`PUT /compare/${id}/disregard`, { diff_ids: [1] }],
  [`POST /pdf/${file}/comment`, { text: '问', boxes: [] }],
  [`POST /pdf/${file}/comment/1`, { text: '答' }],
  // the entry just written
  [`PUT /pdf/${file}/comment/1/content/3`, { text: '改' }],
  [`DELETE /pdf/${file}/comment/1/content/3`],
  [`GET /share/${id}`],
  [`POST /share/${id}`],
  [`PUT /share/${share_key}/status`, { expire: 1, enable_password: false }],
  [`PUT /user-share/compares/${id}`, { shared_users: [] }],
  ['POST /compare', form({ cmp_id: waiting, file1: new Blob([pair.left]) })],
  ['POST /compare', form({ parent: folder, file1: new Blob([pair.left]) })],
  [`POST /tasks/projects/compare/${folder}/folder`, { folder1_name: '甲', folder2_name: '乙' }],
  [`POST /launch-compare/${id}`, {}],
  [`POST /compares/${id}`],
]

/**
 * Sends the calls strictly one after the other, because later changes need what earlier ones
 * wrote. The statuses are gathered before anything is asserted, and each is paired with its call,
 * so one failing run shows all the calls that answered differently.
 */
async function expectStatus(client: ApiClient, calls: Calls, status: number) {
  const answered = []
  for (const [call, body] of calls) answered.push(`${call} ${(await client.fetch(call, body)).status}`)
  expect(answered).toEqual(calls.map(([call]) => `${call} ${status}`))
}

// The third row is the administrator again under a setting that leaves reading at 200 and turns
// changes into 409.
test.each([
  { who: 'local', read: 200, change: 200 },
  { who: 'admin', read: 200, change: 200 },
  { who: 'admin', config: { ro_admin_enabled: true }, read: 200, change: 409 },
  { who: 'reader', read: 200, change: 409 },
  { who: 'stranger', read: 404, change: 404 },
])('$who reads with $read and changes with $change', async ({ who, config, read, change }) => {
  const service = await startTestService({ config })
  // The reader has to sign in before the scene is set, since sharing needs the account's id.
  const reader = await (await service.signInAs('reader')).call<{ id: number }>('GET /user/info')
  const scene = await setScene(service.api, reader.id)
  const client = await service.signInAs(who)

  const listed = async (query: object) =>
    (await client.call<{ items: CompareRecord[] }>('POST /compares', query)).items.length
  // At the top level stand `id`, `waiting` and `folder`, which makes 3, and in the folder
  // `inFolder`, which makes 1. A stranger's lists are empty rather than refused. This must be
  // counted before the tables run, as both of them create further comparisons.
  expect([await listed({}), await listed({ parent: scene.folder })]).toEqual(read === 200 ? [3, 1] : [0, 0])
  await expectStatus(client, reads(scene), read)
  // Changes follow the reads because, where they are allowed, they alter the scene: one of them
  // empties the list of people `id` is shared with.
  await expectStatus(client, changes(scene), change)

  // a company is not shared with a comparison's readers
  const isOthers = who === 'reader' || who === 'stranger'
  await expect(client.call('GET /company-names')).resolves.toMatchObject({ total: isOthers ? 0 : 1 })
  const company = `/company-names/${scene.company}`
  // A reader gets 404 here, not the 409 of the comparison's changes. The deletion stands last
  // because the update needs the company to exist.
  await expectStatus(client, [[`PUT ${company}`, COMPANY], [`DELETE ${company}`]], isOthers ? 404 : change)
})

// The last row grants both kinds but switches the module off, which shows that the kinds alone are
// not enough.
test.each([
  { config: { enable_compare: true, compare_types: ['FILE'] }, file: 200, folder: 409 },
  { config: { enable_compare: true, compare_types: ['FOLDER'] }, file: 409, folder: 200 },
  { config: { enable_compare: false, compare_types: ['FILE', 'FOLDER'] }, file: 409, folder: 409 },
])('creating needs the module and the kind: $config', async ({ config, file, folder }) => {
  const client = await (await startTestService()).signInAs('li', { config })
  await expectStatus(
    client,
    [
      ['POST /compares/new', {}],
      ['POST /compare', form({ file1: new Blob([pair.left]) })],
    ],
    file,
  )
  await expectStatus(
    client,
    [['POST /compare/create-folder', { folder1: '旧', folder2: '新' }], ['POST /compare/folder/compressed']],
    folder,
  )
})

test('what was made beforehand takes no documents once the right to create it is gone', async () => {
  const service = await startTestService()
  const { api } = service
  const { id } = await api.call<{ id: number }>('POST /compares/new', {})
  const archive = await api.call<{ id: number }>('POST /compare/folder/compressed')
  const admin = await service.signInAs('admin')
  // Both containers were made while the right still existed. The 409 below therefore comes from
  // filling them, not from making them.
  await admin.call('PUT /user_management', { uid: 1, config: { enable_compare: false } })
  const file1 = new Blob([pair.left])
  await expectStatus(
    api,
    [
      ['POST /compare', form({ cmp_id: id, file1 })],
      [`POST /tasks/projects/compare/${id}/folder`, { folder1_name: '甲', folder2_name: '乙' }],
      ['POST /compare/folder/compressed/upload', form({ folder_id: archive.id, file1 })],
    ],
    409,
  )
})
