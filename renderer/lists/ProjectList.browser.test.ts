import 'element-plus/dist/index.css'
import { scriptRequests } from '@tests/harness/scriptRequests'
import { setBuildSettings } from '@tests/setBuildSettings'
import { mount } from '@vue/test-utils'
import { range } from 'lodash-es'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { type Component, nextTick } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { notification } from '@/base/notices/notification'
import { ROLE } from '@/session/api/codes'
import { DiffStatus } from '@/session/api/DiffStatus'
import { httpEvent } from '@/session/events/httpEvent'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import type { ServerConfig } from '@/session/protocol/ServerConfig'
import { connectSession } from '@/session/sessionLinks'
import { store } from '@/store/store'
import CommonProjectList from './CommonProjectList.vue'
import ProjectList from './ProjectList.vue'

vi.mock('@/session/request/request')
vi.mock('@/session/events/httpEvent')

function pair(id: number, more: Partial<CompareRecord> = {}): CompareRecord {
  const documents = { name1: `左${id}.pdf`, name2: `右${id}.pdf`, file1: id * 10 + 1, file2: id * 10 + 2 }
  return { id, uuid: `uuid-${id}`, type: 1, parent: -1, status: DiffStatus.SUCCESS, uid: 1, ...documents, ...more }
}
const folder = (id: number) => pair(id, { type: 2, name1: `夹${id}`, name2: '另一夹' })

const button = (name: string) => page.getByRole('button', { name, exact: true })
const inRow = (text: string, name: string) =>
  page.getByRole('row').filter({ hasText: text }).last().getByRole('button', { name, exact: true })
const headers = () =>
  [...document.querySelectorAll('.list-table th')].map((header) => header.textContent.trim()).join(' ')

interface Scene {
  edition?: string
  language?: string
  address?: string
  config?: ServerConfig
  isAdmin?: boolean
}

async function openList(
  rows: CompareRecord[],
  { edition = 'SAMBRO', language, address = '/', config, isAdmin }: Scene = {},
) {
  setBuildSettings({ APP_DIST: edition, APP_LANGUAGE: language })
  connectSession({ store })
  store.commit('SET_CONFIG', { recompare: true, ...config })
  store.commit('SET_USER_INFO', { id: 1, role: isAdmin ? ROLE.ADMIN : ROLE.USER, config: { compare_types: ['FILE'] } })
  store.commit('projectListModule/SET_EXPAND_ROW_KEYS', [])
  store.commit('projectListModule/SET_COMPARE_CHECKED_FILES', [])

  const removed = new Set<number>()
  let refusal: Promise<object> | undefined
  const { sentTo } = scriptRequests({
    'POST /compares'({ data }) {
      if (refusal) return refusal.then((reason) => Promise.reject(reason))
      const { parent = -1 } = Object(data)
      const items = rows.filter((row) => row.parent === parent && !removed.has(row.id))
      return { data: { items, total: parent < 0 && items.length > 0 ? 45 : items.length } }
    },
    'GET /compares/usernames': { data: [{ nickname: '李雷' }, { nickname: '韩梅' }] },
    'POST /launch-compare/1': {},
    'POST /launch-compare/2': () => Promise.reject({}),
    'POST /compares/1': () => {
      removed.add(1)
      return {}
    },
  })
  const routes = [
    { path: '/', component: ProjectList },
    { path: '/common', component: CommonProjectList },
    ...['diffResult', 'HtmlDiffResult'].map((name) => ({
      path: `/${name}/:id`,
      name,
      component: { render: () => null },
    })),
  ]
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push(address)
  const wrapper = mount(RouterView, {
    global: { plugins: [router], stubs: { transition: false } },
    attachTo: document.body,
  })
  onTestFinished(() => {
    wrapper.unmount()
    notification.close()
  })
  if (rows.length > 0) await expect.element(page.getByText(rows[0].name1 ?? '')).toBeVisible()
  return {
    sentTo,
    query: () => sentTo('POST /compares').at(-1)?.data,
    router,
    address: () => router.currentRoute.value.fullPath,
    refuse(message: string, after: Promise<void> = Promise.resolve()) {
      refusal = after.then(() => ({ message }))
    },
  }
}

/** Another upload ends, which has the list load anew. */
async function endUpload() {
  store.commit('uploadFilesModule/UPDATE_IS_UPLOADED', false)
  await nextTick()
  store.commit('uploadFilesModule/UPDATE_IS_UPLOADED', true)
  await nextTick()
}

test.each([
  ['SAMBRO', '比对ID 比对1 比对2 差异总数 上传时间 分析完成时间 分析时长 操作'],
  ['ORBEL', '比对ID 比对1 比对2 差异总数 所属用户 上传时间 分析完成时间 分析时长 操作'],
  ['FARNEK', '比对ID 比对1 比对2 上传时间 差异总数 上传时间 分析完成时间 分析时长 操作'],
  ['NEMBRA', '比对ID 比对1 比对2 差异总数 账号 BU 上传时间 分析完成时间 分析时长 操作'],
  ['MUROV', '比对ID 比对1 比对2 差异总数 所属部门 上传时间 分析完成时间 分析时长 操作'],
  ['YARDO-PEM', '任务ID 任务名称 比对1 比对2 差异总数 创建时间 分析完成时间 分析时长 上传人 操作'],
])("an administrator's columns in %s", async (edition, titles) => {
  await openList([pair(1)], { edition, isAdmin: true })
  expect(headers()).toBe(titles)
})

test('a row follows the stream from the queue through its progress to its result', async () => {
  let send = (_event: string, _data: object) => {}
  vi.mocked(httpEvent).mockImplementation((_, { onmessage }) => {
    send = (event, data) => onmessage?.({ event, data: { event, data } })
    send('initial', { items: [pair(1, { status: DiffStatus.CREATE })], total: 1 })
    return new Promise(() => {})
  })
  await openList([pair(1)], { config: { compare_list_enable_sse: true } })
  await expect.element(page.getByText('排队中...')).toBeVisible()
  send('update', pair(1, { status: DiffStatus.COMPARING, progress_data: { progress: 40 } }))
  await expect.element(page.getByRole('progressbar')).toHaveTextContent('40%')
  send('update', pair(1, { total_diff: 321 }))
  await expect.element(inRow('321', '比对结果')).toBeEnabled()
})

test('the address restores the search; sorting keeps the page, searching does not', async () => {
  const { query, address } = await openList([pair(1)], { address: '/?page=3&size=20&status=done&feedback=wrong' })
  expect(query()).toEqual({ page: 3, size: 20, status: 'done' })
  await button('差异总数').click()
  await expect.poll(query).toEqual({ page: 3, size: 20, status: 'done', order_by: 'total_diff', desc: false })
  await button('差异总数').click()
  await button('差异总数').click()
  expect(address()).toBe('/?page=3&size=20&status=done')

  await page.getByPlaceholder('请输入比对ID').fill('1a')
  await button('搜索').click()
  await expect.element(page.getByText('ID查询请输入正整数')).toBeVisible()
  notification.close()
  await page.getByPlaceholder('请输入比对ID').fill('1')
  await userEvent.keyboard('{Enter}')
  await expect.poll(query).toEqual({ page: 1, size: 10, status: 'done', cmp_id: '1' })
})

test("a folder found by its id opens, and its sub-list isn't searched for that id", async () => {
  const rows = [folder(5), pair(1, { parent: 5, name1: 'a/b/内.pdf' })]
  const { query, sentTo } = await openList(rows, { address: '/?cmp_id=5&status=done&page=2' })
  await expect.element(page.getByText('内.pdf', { exact: true })).toBeVisible()
  expect(query()).toEqual({ parent: 5, status: 'done', page: 1, size: 10 })

  await inRow('内.pdf', '删除').click()
  await button('确定').click()
  // emptied, the sub-list has the whole list reloaded
  await expect
    .poll(() => sentTo('POST /compares').map(({ data }) => Object(data).parent))
    .toEqual([undefined, 5, 5, undefined])
  await page.getByText('夹5').click()
  await expect.element(page.getByText('文档1')).not.toBeInTheDocument()
})

test('the number of a comparison inside a folder is searched for there, too', async () => {
  const { query } = await openList([folder(5), pair(1, { parent: 5 })], { address: '/?cmp_id=1' })
  await expect.poll(query).toEqual({ parent: 5, cmp_id: '1', page: 1, size: 10 })
})

function queueInto(parent: string, ...names: string[]) {
  for (const name of names) {
    const formData = new FormData()
    formData.append('parent', parent)
    formData.append('file1', new File([], name))
    store.dispatch('uploadFilesModule/addUploadFiles', { type: 'compare', formData })
  }
  onTestFinished(() => store.dispatch('uploadFilesModule/clearUploadList'))
}

test("a folder's pairs that are still in the upload queue stand in its sub-list", async () => {
  for (const parent of ['5', '6']) queueInto(parent, `排队${parent}.pdf`)
  await openList([pair(9), folder(5), pair(1, { parent: 5 })])
  await button('展开').click()
  await expect
    .poll(() => [...document.querySelectorAll('.file-list-of-folder .list-row')].map((row) => row.textContent))
    .toEqual([expect.stringContaining('左1.pdf'), expect.stringMatching(/^\s*排队5.pdf\s*上传中/)])
})

test("the progress of an upload doesn't make every waiting pair search the queue", async () => {
  queueInto('5', ...range(60).map((index) => `${index}.pdf`))
  await openList([folder(5)])
  await button('展开').click()
  await expect.poll(() => document.querySelectorAll('.file-list-of-folder .list-row').length).toBe(60)
  const searches = vi.spyOn(FormData.prototype, 'get')
  onTestFinished(() => searches.mockRestore())
  const [entry] = store.state.uploadFilesModule.needUploadFiles
  store.commit('uploadFilesModule/SET_UPLOAD_PROGRESS', { entry, percent: 50 })
  await nextTick()
  expect(searches.mock.calls.length).toBeLessThan(600)
})

test("a folder's pair that awaits its documents opens the upload", async () => {
  await openList([folder(5), pair(1, { parent: 5, status: DiffStatus.AWAIT_UPLOAD })])
  await button('展开').click()
  await button('上传文件').click()
  await expect.element(page.getByRole('dialog', { name: '上传文档' })).toBeVisible()
})

test('an address beyond the last page leads to the last one', async () => {
  const { query } = await openList([pair(1)], { address: '/?page=7' })
  await expect.poll(query).toEqual({ page: 5, size: 10 })
})

test('a page turn that fails leaves rows, pager and address together', async () => {
  const { address, refuse } = await openList([pair(1)], { address: '/?page=2&size=10' })
  refuse('服务器正忙')
  await page.getByRole('listitem').filter({ hasText: '3' }).click()
  await expect.element(page.getByText('服务器正忙')).toBeVisible()
  await expect.poll(address).toBe('/?page=2&size=10')
  expect(document.querySelector('.el-pager .is-active')?.textContent).toBe('2')
})

test("removing a folder's pair fetches the folder's sum too", async () => {
  const { sentTo } = await openList([folder(5), pair(1, { parent: 5 }), pair(2, { parent: 5 })])
  await button('展开').click()
  const listed = () => sentTo('POST /compares').filter(({ data }) => !('parent' in Object(data))).length
  const before = listed()
  await inRow('左1.pdf', '删除').click()
  await button('确定').click()
  await expect.poll(listed).toBe(before + 1)
})

test("a sort that fails leaves the header of a folder's pairs as they are", async () => {
  const { refuse } = await openList([folder(5), pair(6, { parent: 5 })])
  await page.getByText('夹5').click()
  await expect.element(page.getByText('左6.pdf')).toBeVisible()
  refuse('服务器正忙')
  await button('差异总数').last().click()
  await expect.element(page.getByText('服务器正忙')).toBeVisible()
  await expect.poll(() => document.querySelectorAll('[aria-sort="ascending"]').length).toBe(0)
})

test('a page turn that fails late does not call off the way to another screen', async () => {
  const { router, address, refuse } = await openList([pair(1)])
  const [failure, screen] = [Promise.withResolvers<void>(), Promise.withResolvers<Component>()]
  router.addRoute({ path: '/next', component: () => screen.promise })
  refuse('服务器正忙', failure.promise)
  await page.getByRole('listitem').filter({ hasText: '3' }).click()
  await expect.poll(address).toBe('/?page=3&size=10')
  router.push('/next')
  failure.resolve()
  await expect.element(page.getByText('服务器正忙')).toBeVisible()
  screen.resolve({ render: () => null })
  await expect.poll(address).toBe('/next')
})

test('removing the only row of a page steps back a page', async () => {
  const { query } = await openList([pair(1)], { address: '/?page=3' })
  await button('删除').click()
  await button('确定').click()
  await expect.poll(query).toEqual({ page: 2, size: 10 })
})

test("re-analysis starts from the row's options, afresh at every opening", async () => {
  const { sentTo } = await openList([pair(1, { config: { ignore_case: false } })])
  await button('重新解析').click()
  await page.getByText('强制 OCR', { exact: true }).click()
  await page.getByText('保留字母大小写的差异').click()
  await button('取消').click()
  await expect.element(page.getByText('保留字母大小写的差异')).not.toBeInTheDocument()

  await button('重新解析').click()
  await page.getByText('保留文档目录的差异').click()
  await button('确定').click()
  await expect.element(page.getByText('已开始重新解析')).toBeVisible()
  expect(sentTo('POST /launch-compare/1')).toMatchObject([
    {
      data: { config: { ignore_punctuations: true, ignore_case: false, ignore_diff_on_toc_page: false } },
      params: { force_ocr: 0 },
    },
  ])
})

test('an HTML comparison is analysed again without a question, keeps its result when that fails, and has its own page', async () => {
  const scene = { edition: 'ZOLTRA', isAdmin: true, config: { enable_compare_feedback: true } }
  const { address } = await openList([pair(2, { config: { is_html_compare: true } })], scene)
  await page.getByText('误报').click()
  await button('重新解析').click()
  await expect.element(page.getByText('重新解析失败')).toBeVisible()
  notification.close()
  await expect.element(button('导出结果')).not.toBeInTheDocument()
  await button('比对结果').click()
  await expect.poll(address).toBe('/HtmlDiffResult/uuid-2?feedback=wrong')
})

test("a read-only administrator can filter by others' names but not touch their rows", async () => {
  const scene = { edition: 'ORBEL', isAdmin: true, config: { ro_admin_enabled: true } }
  const { query } = await openList([pair(1), pair(2, { uid: 9, nickname: '韩梅' })], scene)
  await expect.element(inRow('左1', '删除')).toBeVisible()
  await expect.element(inRow('左2', '删除')).not.toBeInTheDocument()
  await expect.element(button('下载')).not.toBeInTheDocument()
  await button('韩梅').click()
  await expect.poll(query).toEqual({ uname: '韩梅', page: 1, size: 10 })
})

test("the shared list names its container, has no upload, and lets only a row's owner remove it", async () => {
  const scene = { edition: 'NEMBRA', address: '/common', config: { non_perm_container_id: 8 } }
  const { query } = await openList([pair(1), pair(2, { uid: 9 })], scene)
  expect(query()).toMatchObject({ container_type: 'non_perm', container_id: 8 })
  await expect.element(button('上传文档')).not.toBeInTheDocument()
  await expect.element(inRow('左1', '删除')).toBeVisible()
  await expect.element(inRow('左2', '删除')).not.toBeInTheDocument()
})

test('RUMIK: two documents can be picked, and a removed comparison takes its picks along', async () => {
  await openList([pair(1), pair(2)], { edition: 'RUMIK' })
  const boxes = () => [...document.querySelectorAll<HTMLElement>('.document-name .el-checkbox')]
  await expect.element(button('比对选择文档')).toBeDisabled()
  for (const index of [0, 3]) await userEvent.click(boxes()[index])
  expect(boxes()).toHaveLength(2)

  await inRow('左1', '删除').click()
  await button('确定').click()
  await button('比对选择文档').click()
  await expect.element(page.getByRole('dialog').getByText('右2.pdf')).toBeVisible()
})

test('YARDO-PEM: no total or icons, the creator filter, and a name before the upload', async () => {
  const { query } = await openList([pair(1)], { edition: 'YARDO-PEM' })
  expect(document.querySelectorAll('.file-type-icon, .el-pagination__total')).toHaveLength(0)
  const searchText = page.getByRole('search').getByRole('textbox')
  await searchText.fill('12')
  await button('搜索').click()
  await expect.poll(query).toMatchObject({ page: 1, size: 10, cmp_id: '12' })
  await button('上传人').click()
  await page.getByText('韩梅').click()
  await button('确定').click()
  await expect.poll(query).toEqual({ uname: ['韩梅'], page: 1, size: 10 })
  await expect.element(searchText).toHaveValue('')
  store.commit('SET_USER_INFO', { ...store.state.userInfo })
  await button('上传人').click()
  await expect.element(page.getByRole('checkbox', { name: '韩梅' })).toBeChecked()
  await button('确定').click()

  await button('新建任务').click()
  await page.getByPlaceholder('请输入任务名称').fill('名'.repeat(129))
  await button('下一步').click()
  await expect.element(page.getByText('名称长度在 1 到 128 个字符')).toBeVisible()
  await page.getByPlaceholder('请输入任务名称').fill('名'.repeat(128))
  await button('下一步').click()
  await expect.element(page.getByRole('dialog', { name: '新建任务' }).getByRole('tab')).toHaveTextContent('上传文档')
})

test("the whole name of a folder's document can be read in a window 1280 pixels wide", async () => {
  await page.viewport(1280, 800)
  await openList([folder(5), pair(1, { parent: 5, name1: '设备采购合同（初稿）.docx' })])
  await button('展开').click()
  const name = page.getByText('设备采购合同（初稿）.docx')
  await expect.element(name).toBeVisible()
  const rightOf = (element?: Element | null) => element?.getBoundingClientRect().right ?? 0
  expect(rightOf(name.element())).toBeLessThanOrEqual(rightOf(name.element().parentElement))
})

test.each([
  { edition: 'NEMBRA', width: 1280, name1: '2026年度信息化项目服务采购合同-最终版.pdf' },
  { edition: 'YARDO-PEM', width: 1280, name1: '2026年度信息化项目服务采购合同-最终版.pdf' },
  { edition: 'SAMBRO', width: 1024, name1: '设备采购合同-最终版.pdf' },
])('$edition: a name shows its version in a window $width pixels wide', async ({ edition, width, name1 }) => {
  await page.viewport(width, 800)
  await openList([pair(1, { name1 })], { edition })
  const text = page.getByText(name1).element()
  const version = document.createRange()
  version.setStart(text.firstChild ?? text, name1.indexOf('最终'))
  version.setEnd(text.firstChild ?? text, name1.indexOf('版'))
  const bottomOf = (box?: Element | Range | null) => box?.getBoundingClientRect().bottom ?? 0
  expect(bottomOf(version)).toBeLessThanOrEqual(bottomOf(text.parentElement))
})

test('YARDO-PEM in Japanese: no button is cut off in a window 1280 pixels wide', async () => {
  await page.viewport(1280, 800)
  await openList([pair(1, { status: DiffStatus.AWAIT_UPLOAD })], { edition: 'YARDO-PEM', language: 'jp' })
  const overhangs = () =>
    [...document.querySelectorAll('.list-table :is(th, td):has(button)')].flatMap((cell) =>
      [...cell.querySelectorAll('button')].map(
        (button) => button.getBoundingClientRect().right - cell.getBoundingClientRect().right,
      ),
    )
  await expect.element(inRow('左1', '削除')).toBeVisible()
  expect(Math.max(...overhangs())).toBeLessThanOrEqual(0)
})

test('who shares a comparison is not disturbed when the list no longer shows it', async () => {
  const rows = [pair(1, { nickname: '李雷' }), pair(2)]
  await openList(rows, { edition: 'YARDO-PEM' })
  await inRow('左1.pdf', '任务权限管理').click()
  const dialog = page.getByRole('dialog', { name: '任务权限管理' })
  await expect.element(dialog).toBeVisible()
  rows.shift()
  await endUpload()
  await expect.element(page.getByText('左1.pdf')).not.toBeInTheDocument()
  await expect.element(dialog).toBeVisible()
})

test("the upload form of an empty list keeps its documents, whatever comes of another upload's end", async () => {
  const rows: CompareRecord[] = []
  const { sentTo, refuse } = await openList(rows, { config: { supported_file_types: '.png' } })
  const loads = () => sentTo('POST /compares').length
  await expect.element(page.getByText('拖拽或点击上传文档')).toBeVisible()
  await userEvent.upload(page.elementLocator(document.querySelector('.upload-form input') ?? expect.fail()), [
    new File(['picture'], 'a.png'),
  ])
  const chosen = page.getByText('1. a.png')
  await expect.element(chosen).toBeVisible()

  rows.push(pair(1))
  await endUpload()
  await expect.poll(loads).toBe(2)
  refuse('服务器正忙')
  await endUpload()
  await expect.element(page.getByText('服务器正忙')).toBeVisible()
  await expect.element(chosen).toBeVisible()
  await button('取消').click()
  await expect.element(page.getByText('左1.pdf')).toBeVisible()
})
