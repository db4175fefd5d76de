import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { ApiClient } from '@tests/harness/ApiClient'
import { projectUpload } from '@tests/harness/createRepeatProject'
import {
  archivesForm,
  COMPANY,
  form,
  pair,
  pairForm,
  type RightsScene,
  SHARE_SETTINGS,
  setRightsScene,
} from '@tests/harness/setRightsScene'
import { startTestService } from '@tests/harness/startTestService'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import type { IRouter } from 'express'
import { beforeAll, expect, test } from 'vitest'
import type { ServerConfig } from '@/session/protocol/ServerConfig'

/** The columns of the table. The reader is a user with whom the owner has shared all that can be shared. */
const USERS = [
  { who: 'the owner', name: 'local' },
  { who: 'an administrator', name: 'admin' },
  { who: 'an administrator who only reads', name: 'admin', config: { ro_admin_enabled: true } },
  { who: 'the reader', name: 'reader' },
  { who: 'a stranger', name: 'stranger' },
  { who: 'nobody signed in' },
]

/** An HTTP status. 'no' is a 200 that gives nothing away: a refusal in its envelope, or a list without the owner's things. */
type Outcome = number | 'no'
/** `shows` is what a list's answer has of the owner's things. Paths below /v1 and /v2 are the maker's servers'. */
type Call = [call: string, body?: object, shows?: string]

const PDF_NAME = '"a.pdf"'
const FOLDER_NAMES = { folder1_name: '甲', folder2_name: '乙' }
const projectForm = (id: number) => projectUpload(id, { 'A.pdf': pair.left, 'B.pdf': pair.right })

function linkCalls({ pdf, word }: RightsScene, share_password: string): Call[] {
  const body = { share_password, diff_ids: [1], word: 'a' }
  const ofPdf = ['', '/data', '/contexts', ...['syllabus', 'search', 'pdf'].map((part) => `/files/${pdf.file}/${part}`)]
  return [...ofPdf.map((path) => pdf.link + path), `${word.link}/files/${word.file}/html`].map((path) => [
    `POST /share/${path}`,
    body,
  ])
}

/** Every call that names or lists something of a user's, in an order in which all of them can succeed. */
function rightsTable(scene: RightsScene): { outcomes: Outcome[]; calls: Call[] }[] {
  const { pdf, word, folder, inFolder, project, inProject, inTask, unpacked, waiting, conversion, colleague } = scene
  const { id, file } = pdf
  const share_password = SHARE_SETTINGS.password
  return [
    {
      outcomes: [200, 200, 200, 200, 'no', 401],
      calls: [
        ['POST /compares', {}, PDF_NAME],
        ['POST /compares', { parent: folder }, PDF_NAME],
        ['POST /compares', { cmp_id: id, sse: true }, PDF_NAME],
        ['POST /compares', { cmp_id: unpacked.id, compressed_folder: true }, PDF_NAME],
      ],
    },
    {
      outcomes: [200, 200, 200, 'no', 'no', 401],
      calls: [
        ['GET /similarity/projects', undefined, 'A.pdf'],
        ['POST /compares', { container_id: project }, 'A.pdf'],
        ['GET /company-names', undefined, COMPANY.full_name],
      ],
    },
    {
      outcomes: [200, 'no', 'no', 'no', 'no', 401],
      calls: [
        ['GET /diff/convert-pdf/list', undefined, PDF_NAME],
        ['GET /v1/user/work-orders', undefined, '问题'],
        ['GET /v2/quorlet/bill', undefined, 'B-1'],
        ['GET /v2/quorlet/bill-source', undefined, '[3]'],
        ['POST /v2/quorlet/invoices', { bills: [1], email: 'a@b.cn', tax: null, title: '张三', type: 'personal' }],
      ],
    },
    {
      outcomes: [200, 404, 404, 404, 404, 401],
      calls: [
        ['GET /v1/work-orders/1'],
        ['PUT /v1/work-orders/1/read'],
        ['POST /v1/work-order-replies', { content: '补充', work_order_id: 1 }],
        ['PUT /v1/work-orders/1', { status: 3 }],
      ],
    },
    {
      outcomes: [200, 200, 200, 200, 404, 401],
      calls: [
        [`GET /compares/${id}`],
        [`GET /compares/${pdf.uuid}`],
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
        ['POST /compare', form({ file1_id: `${id}-${file}`, file2: new Blob([pair.right]) })],
        [`GET /compares/${word.id}/files/${word.file}/download_html`],
        [`GET /compares/${word.id}/revision-file?token=${word.token}`],
      ],
    },
    {
      outcomes: [200, 200, 200, 404, 404, 401],
      calls: [
        [`GET /diff/convert-pdf/${conversion}/download`],
        [`GET /diff/convert-pdf/batch-download?ids=${conversion}`],
        [`GET /similarity/projects/${project}/templates`],
        [`GET /similarity/projects/${project}/excel`],
        [`GET /similarity/projects/${project}/bidding-excel`],
        [`GET /similarity/compares/${inProject.id}/elements-index/data`],
        [`GET /similarity/compares/${inProject.id}/recheck-data`],
        [`GET /similarity/compares/${inProject.id}/file-meta`],
        [`GET /similarity/compares/${inProject.id}/company-relation`],
        [`GET /files/${inProject.file1}/download`],
      ],
    },
    {
      // a comparison that one may read is no way to the file of another
      outcomes: [404, 404, 404, 404, 404, 401],
      calls: [
        [`GET /compares/${inTask}/files/${file}/search?word=a`],
        [`GET /compares/${inTask}/files/${word.file}/download_html`],
        [`GET /diff/${inTask}/file/${file}/download-annotation`],
      ],
    },
    {
      outcomes: [200, 200, 200, 200, 200, 200],
      calls: [
        [`GET /share/${pdf.link}/status`],
        [`POST /share/${pdf.link}/status`, { share_password }],
        ...linkCalls(scene, share_password),
      ],
    },
    { outcomes: [400, 400, 400, 400, 400, 400], calls: linkCalls(scene, 'guessed') },
    {
      outcomes: [404, 404, 404, 404, 404, 404],
      calls: [[`POST /share/${word.link}/files/${file}/pdf`, { share_password }]],
    },
    { outcomes: [200, 200, 200, 403, 403, 401], calls: [['GET /token?uid=1']] },
    {
      outcomes: [403, 200, 200, 403, 403, 401],
      calls: [
        ['GET /users'],
        ['GET /files?uid=1'],
        ['GET /general-dashboard'],
        ['POST /statistics', { by_user: true }],
        ['GET /statistics/company'],
        ['GET /compares/waiting'],
        ['PUT /compares/adjust-priority', []],
        [`GET /datasets/${id}/feedback`],
        [`POST /datasets/${id}/feedback/push`, {}],
        ['GET /datasets'],
        ['GET /datasets/set-1'],
        ['GET /datasets/set-1/data'],
        ['GET /datasets/set-1/files/file1/download_pdf'],
        ['GET /user_management'],
        ['POST /user_management', { name: 'wang', password: 'wang' }],
        ['PUT /user_management', { uid: colleague, company: '远航' }],
        [`POST /user_management/${colleague}/send-reset-pwd-email`],
        [`DELETE /user_management?uid=${colleague}`],
      ],
    },
    { outcomes: [403, 200, 409, 403, 403, 401], calls: [[`PUT /datasets/${id}/feedback`, { id: 1, type: 'wrong' }]] },
    // a task is everybody's, but its pair is its uploader's to publish
    { outcomes: [200, 200, 409, 409, 409, 401], calls: [[`POST /share/${inTask}`]] },
    {
      outcomes: [200, 200, 200, 200, 200, 401],
      calls: [
        ['GET /tasks/groups'],
        ['GET /tasks/compares?taskId=1'],
        ['GET /tasks/1/permission'],
        [`GET /compares/${inTask}/data`],
        ['POST /tasks/compares', pairForm({ task_id: 1 })],
        ['POST /tasks/comment-compare', { compare_id: inTask, comments: '不适用' }],
        [`POST /tasks/re-compare/${inTask}`],
        [`POST /tasks/cancel-compare?compare_id=${inTask}`],
      ],
    },
    {
      // a task's calls are no way to a comparison outside it
      outcomes: [409, 409, 409, 409, 404, 401],
      calls: [
        ['POST /tasks/compares', pairForm({ compare_id: waiting.pair })],
        ['POST /tasks/comment-compare', { compare_id: id, comments: '不适用' }],
        [`POST /tasks/re-compare/${id}`],
        [`POST /tasks/cancel-compare?compare_id=${id}`],
      ],
    },
    {
      outcomes: [200, 200, 409, 409, 404, 401],
      calls: [
        [`PUT /compare/${id}/disregard`, { diff_ids: [1] }],
        [`POST /pdf/${file}/comment`, { text: '问', boxes: [] }],
        [`POST /pdf/${file}/comment/1`, { text: '答' }],
        // the entry just written
        [`PUT /pdf/${file}/comment/1/content/3`, { text: '改' }],
        [`DELETE /pdf/${file}/comment/1/content/3`],
        [`GET /share/${id}`],
        [`POST /share/${id}`],
        [`PUT /share/${pdf.link}/status`, { expire: 1, enable_password: false }],
        [`PUT /user-share/compares/${id}`, { shared_users: [] }],
        ['POST /compare', pairForm({ cmp_id: waiting.pair })],
        ['POST /compare', pairForm({ parent: folder })],
        [`POST /tasks/projects/compare/${folder}/folder`, FOLDER_NAMES],
        ['POST /compare/folder/compressed/upload', archivesForm(waiting.archives)],
        [`POST /compare/folder/compressed/${unpacked.id}`, unpacked.confirmation],
        [`POST /launch-compare/${id}`, {}],
        [`POST /compares/${id}`],
      ],
    },
    {
      outcomes: [200, 200, 409, 404, 404, 401],
      calls: [
        [`PUT /company-names/${scene.company}`, COMPANY],
        [`DELETE /company-names/${scene.company}`],
        ['POST /similarity/projects/upload', projectForm(waiting.project)],
        [`PUT /similarity/projects/${project}/name`, { name: '改名' }],
        [`DELETE /similarity/compares/${inProject.id}/correlation`, { type: 'correlations', index: 0 }],
        [`POST /launch-compare/${inProject.id}`, {}],
        [`DELETE /similarity/projects/${project}`],
      ],
    },
  ]
}

/** The calls that name nothing of a user's: they sign in, make something new, or answer what is the caller's or everybody's. */
const NAMING_NOTHING = [
  'GET /config',
  'GET /csrf_token',
  'POST /login',
  'POST /jwt-token/login',
  'POST /token-login',
  'POST /refresh-token',
  'POST /logout',
  'GET /subscribe-login-qrcode',
  'GET /check-login',
  'GET /crm-login',
  'GET /user/info',
  'POST /user/service-agreement',
  'GET /user-share/users',
  'GET /compares/usernames',
  'POST /compares/new',
  'POST /compares/check-difference',
  'POST /compare/file-relation',
  'POST /compare/create-folder',
  'POST /compare/folder/compressed',
  'POST /diff/convert-pdf',
  'POST /similarity/projects',
  'POST /company-names',
  'POST /company-names/generate-abbreviations',
  // the calls of the maker's servers
  'GET /sign-on',
  'GET /user/me',
  'GET /user/work-orders/unread-count',
  'POST /work-orders',
  'GET /help-doc',
  'GET /announcements',
  'GET /announcements/*',
  'POST /image',
  // whoever knows a picture's random name may load it
  'GET /image',
  'GET /quorlet/csrf_token',
  'GET /quorlet/configs',
  'POST /quorlet/bill',
]

const MAKER_PREFIX = /(?<= )\/v[12](?=\/)/

async function send(client: ApiClient, [call, body]: Call): Promise<Response> {
  if (!MAKER_PREFIX.test(call)) return client.fetch(call, body)
  const { data } = await (await client.fetchMaker('GET /v2/quorlet/csrf_token')).json()
  return client.fetchMaker(call, body, data?.csrf_token)
}

async function outcomeOf(client: ApiClient, call: Call): Promise<Outcome> {
  const [, , shows = ''] = call
  const response = await send(client, call)
  const text = await response.text()
  return response.ok && (text.startsWith('{"status":"error"') || !text.includes(shows)) ? 'no' : response.status
}

async function expectStatus(client: ApiClient, calls: Call[], outcome: Outcome) {
  const answered = []
  for (const call of calls) answered.push(`${call[0]} ${await outcomeOf(client, call)}`)
  expect.soft(answered).toEqual(calls.map(([call]) => `${call} ${outcome}`))
}

/** The calls that a router answers, such as "GET /compares/*", in the order in which it tries them. */
function routesOf({ stack }: Pick<IRouter, 'stack'>): string[] {
  return stack.flatMap(({ route, handle }) => {
    if (route) return route.stack.map(({ method }) => `${method.toUpperCase()} ${route.path.replace(/:\w+/g, '*')}`)
    return 'stack' in handle && Array.isArray(handle.stack) ? routesOf({ stack: handle.stack }) : []
  })
}

let sceneDir: string
let scene: RightsScene

beforeAll(async () => {
  sceneDir = mkdtempSync(join(tmpdir(), 'tavrelle-'))
  scene = await setRightsScene(sceneDir)
  return () => rmSync(sceneDir, { recursive: true })
}, 120_000)

/** A service on a copy of the scene. What is queued there waits, so that no call finds another state than the next time. */
async function startOnScene(config?: ServerConfig) {
  const dataDir = temporaryFolder()
  cpSync(sceneDir, dataDir, { recursive: true })
  const service = await startTestService({ dataDir, config })
  service.jobs.stop()
  return service
}

test.each(USERS.map((user, column) => ({ ...user, column })))(
  '$who is let through as the table says',
  async ({ name, config, column }) => {
    const service = await startOnScene(config)
    const client = name ? await service.signInAs(name) : new ApiClient(service.url)
    for (const { outcomes, calls } of rightsTable(scene)) await expectStatus(client, calls, outcomes[column])
  },
)

test('each of the service’s calls is in the table, unless it is known to name nothing', async () => {
  const routes = [...new Set(routesOf((await startTestService()).router))]
  const routeOf = ([call]: Call) => {
    const asked = call.replace(MAKER_PREFIX, '').split('?')[0]
    return routes.find((route) => new RegExp(`^${route.replaceAll('*', '[^/]+')}$`).test(asked))
  }
  const tested = new Set(rightsTable(scene).flatMap(({ calls }) => calls.map(routeOf)))
  expect(routes.filter((route) => !tested.has(route)).sort()).toEqual([...NAMING_NOTHING].sort())
})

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
      ['POST /compare', pairForm()],
    ],
    file,
  )
  await expectStatus(
    client,
    [['POST /compare/create-folder', { folder1: '旧', folder2: '新' }], ['POST /compare/folder/compressed']],
    folder,
  )
})

test.each([
  { lost: 'FILE', config: { compare_types: ['FOLDER'] } },
  { lost: 'FOLDER', config: { compare_types: ['FILE'] } },
  { lost: 'SIMILARITY', config: { enable_similarity: false } },
])(
  'without the right to create a $lost, one made beforehand takes no documents and is not run',
  async ({ lost, config }) => {
    const { pdf, folder, inFolder, inProject, inTask, unpacked, waiting } = scene
    const needs: Record<string, Call[]> = {
      FILE: [
        ['POST /compare', pairForm({ cmp_id: waiting.pair })],
        [`POST /launch-compare/${pdf.id}`, {}],
        ['POST /tasks/compares', pairForm({ task_id: 1 })],
        [`POST /tasks/re-compare/${inTask}`],
      ],
      FOLDER: [
        [`POST /tasks/projects/compare/${folder}/folder`, FOLDER_NAMES],
        ['POST /compare', pairForm({ parent: folder })],
        ['POST /compare/folder/compressed/upload', archivesForm(waiting.archives)],
        [`POST /compare/folder/compressed/${unpacked.id}`, unpacked.confirmation],
        [`POST /launch-compare/${folder}`, {}],
        [`POST /launch-compare/${inFolder}`, {}],
      ],
      SIMILARITY: [
        ['POST /similarity/projects', { name: '三期' }],
        ['POST /similarity/projects/upload', projectForm(waiting.project)],
        [`POST /launch-compare/${inProject.id}`, {}],
      ],
    }
    const { api, signInAs } = await startOnScene()
    await (await signInAs('admin')).call('PUT /user_management', { uid: 1, config })
    for (const [kind, calls] of Object.entries(needs)) await expectStatus(api, calls, kind === lost ? 409 : 200)
  },
)

test('what has no pairs yet is not reported as started anew', async () => {
  const { api } = await startOnScene()
  const ids = [scene.unpacked.id, ...Object.values(scene.waiting)]
  await expectStatus(
    api,
    ids.map((id) => [`POST /launch-compare/${id}`, {}]),
    409,
  )
})
