import { expect, test } from 'vitest'
import type { ShareRecord } from '@/session/api/shares'
import { commonRoutes } from '@/shell/routes/commonRoutes'
import { sambroRoutes } from '@/shell/routes/sambroRoutes'
import { makeXlsx } from './fixtures/makeXlsx'
import { wordContract } from './fixtures/officeContracts'
import { makeTenders } from './fixtures/tenders'
import { createRepeatProject } from './harness/createRepeatProject'
import { openBrowser, startWebService } from './harness/openBrowser'
import { makeContracts } from './harness/resultSteps'
import { writeTasks } from './harness/writeTasks'

const MARK = '.annotation.active'
const EMPTY_LIST = '.list-table[aria-busy="false"] >> text=暂无数据'

/** A service that has one of everything. It is all the administrator's, whom nothing is hidden from. */
async function startFilledService() {
  const [contracts, { A, B }] = await Promise.all([makeContracts(), makeTenders()])
  const service = await startWebService({
    dataDir: writeTasks({ '远航/审批/合同.pdf': contracts.left }),
    config: { supported_benchmark_file_types: '.pdf,.xlsx' },
    scanDelay: 3_600_000,
  })
  const api = await service.signInAs('admin')
  await api.call('GET /tasks/groups')

  const { id: pdf } = await api.compare({ ...contracts, names: ['初稿.pdf', '终稿.pdf'] })
  const { share_key: shareKey } = await api.call<ShareRecord>(`POST /share/${pdf}`)
  await api.call(`POST /datasets/${pdf}/feedback/push`, { force: false })
  const { id: word } = await api.compare({
    left: wordContract(false),
    right: wordContract(true),
    names: ['a.docx', 'b.docx'],
  })
  const { id: folder } = await api.call<{ id: number }>('POST /compare/create-folder', { folder1: '旧', folder2: '新' })
  await api.ended(await api.upload({ ...contracts, fields: { parent: folder } }), folder)

  const [repeat] = (await createRepeatProject(api, { 'A.pdf': A, 'B.pdf': B })).pairs
  const suppliers = makeXlsx({ name: '供应商', rows: [['北京远航建设有限公司']] })
  const related = { use_baseline: true, enable_related_party_check: true }
  const [hybrid] = (await createRepeatProject(api, { '名单.xlsx': suppliers, 'A.pdf': A }, related)).pairs

  const { token } = await api.call<{ token: string }>(`GET /compares/${word}`)
  const revision = encodeURIComponent(`${service.url}api/v1/compares/${word}/revision-file?token=${token}`)
  return { service, api, shareKey, revision, pdf, word, folder, repeat: repeat.id, hybrid: hybrid.id }
}

type Scene = Awaited<ReturnType<typeof startFilledService>>
/** A route's name, an address of it, and what shows there once it has loaded; in a frame, after the frame. */
type Visit = [route: string, address: string, shows: string, frame?: string]

interface Visitor {
  edition: string
  /** Nobody is signed in without one. */
  user?: 'admin' | 'local'
  visits: Visit[]
}

function visitorsOf({ shareKey, revision, pdf, word, folder, repeat, hybrid }: Scene): Visitor[] {
  return [
    {
      edition: 'SAMBRO',
      visits: [
        ['login', 'login', 'img[src^="data:"], canvas'],
        ['accountLogin', 'account-login', 'input[type=password]'],
        ['diffResultDemo', 'diffResultDemo', MARK],
        ['diffResultShare', `diffResultShare?shareKey=${shareKey}`, MARK],
      ],
    },
    {
      edition: 'SAMBRO',
      user: 'local',
      visits: [
        ['diffResultDemoTab', 'diffResultDemoTab', MARK],
        ['notFound', '404', 'text=404'],
        ['404', 'nowhere', 'text=404'],
      ],
    },
    {
      edition: 'SAMBRO',
      user: 'admin',
      visits: [
        ['projectList', 'projectList', 'text=终稿.pdf'],
        ['fileList', 'fileList', 'text=终稿.pdf'],
        ['taskList', 'taskList', 'text=远航'],
        ['taskCompares', 'taskCompares?taskId=1', 'text=合同.pdf'],
        ['taskDetail', 'taskDetail?taskId=1', 'text=合同.pdf'],
        ['diffResult', `diffResult/${pdf}`, MARK],
        ['otmDiffResult', `otmDiffResult/${folder}`, MARK],
        ['iframeDiffResult', `iframeDiffResult/${pdf}`, MARK],
        ['pdfDiffResult', `pdfDiffResult?compareId=${pdf}`, MARK],
        ['ResultCompareSplit', `ResultCompareSplit?cmp1=${pdf}&cmp2=${pdf}&route=diffResult`, MARK, '.lower'],
        ['repeatCheck', 'repeatCheck', 'text=滨江路'],
        ['repeatCheckResult', `repeatCheckResult/${repeat}`, MARK],
        ['testDatasets', 'testDatasets', 'text=终稿.pdf'],
        ['testDatasetDetail', 'testDatasets/set-1', '.annotation'],
        ['userManagement', 'userManagement', 'td >> text=local'],
        ['dashboard', 'dashboard', 'td >> text=/^\\d{4}-\\d\\d$/'],
        ['compareManagement', 'compareManagement', EMPTY_LIST],
        ['sambroUserManagement', 'sambroUserManagement', 'td >> text=local'],
        ['sambroUserList', 'sambroUserManagement/userList', 'td >> text=local'],
        ['sambroUserFiles', 'sambroUserFiles/2', 'text=终稿.pdf'],
      ],
    },
    {
      edition: 'ZOLTRA',
      user: 'admin',
      visits: [
        ['HtmlDiffResult', `htmlDiffResult/${word}`, '.diff-active'],
        ['RevisionMode', `revisionMode?url=${revision}&title=a.docx`, 'ins'],
      ],
    },
    {
      edition: 'RUMIK-VE',
      user: 'admin',
      visits: [
        ['hybridRepeatCheck', `hybridRepeatCheck/${hybrid}`, MARK],
        ['companyAbbreviation', 'companyAbbreviation', EMPTY_LIST],
      ],
    },
    { edition: 'NEMBRA', user: 'admin', visits: [['commonProjectList', 'commonProjectList', '.project-table']] },
  ]
}

test('every route shows its screen, with an empty console', { timeout: 480_000 }, async () => {
  const scene = await startFilledService()
  const visitors = visitorsOf(scene)

  const routes = [...commonRoutes, ...sambroRoutes].flatMap((route) => [route, ...(route.children ?? [])])
  const visited = visitors.flatMap(({ visits }) => visits.map(([route]) => route))
  expect(new Set(visited)).toEqual(new Set(routes.flatMap(({ name }) => name ?? [])))

  for (const { edition, user, visits } of visitors) {
    const signedIn = user && (user === 'admin' ? scene.api : scene.service.api)
    const { context, problems } = await openBrowser(scene.service, { signedIn, settings: { APP_DIST: edition } })
    for (const [route, address, shows, frame] of visits) {
      const page = await context.newPage()
      await page.goto(`#/${address}`)
      const shown = (frame ? page.frameLocator(frame) : page).locator(shows).first()
      await expect.soft(shown.waitFor({ timeout: 60_000 }), route).resolves.toBeUndefined()
      expect.soft(problems.splice(0), route).toEqual([])
      await page.close()
    }
    await context.close()
  }
})
