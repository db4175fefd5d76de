import 'element-plus/dist/index.css'
import { scriptRequests } from '@tests/harness/scriptRequests'
import { setBuildSettings } from '@tests/setBuildSettings'
import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { EventBus } from '@/base/EventBus'
import { notification } from '@/base/notices/notification'
import type { ServerConfig } from '@/session/protocol/ServerConfig'
import type { UploadItem } from '@/session/protocol/UploadQueueEntry'
import { connectSession } from '@/session/sessionLinks'
import { store } from '@/store/store'
import TavrelleUploadV2 from './TavrelleUploadV2.vue'

vi.mock('@/session/request/request')

function signIn(id: number) {
  store.commit('SET_USER_INFO', { id })
  store.commit('SET_ISLOGIN', true)
}

const button = (name: string) => page.getByRole('button', { name, exact: true })

function openForm(edition: string, props: InstanceType<typeof TavrelleUploadV2>['$props'] = {}, config?: ServerConfig) {
  setBuildSettings({ APP_DIST: edition })
  connectSession({ store })
  store.commit('SET_CONFIG', { supported_file_types: '.png', ...config })
  signIn(1)
  const queued: UploadItem[] = []
  const wrapper = mount(TavrelleUploadV2, {
    props: { inline: true, ...props, onAddNeedUploadFiles: (uploads) => queued.push(...uploads) },
    global: { provide: { afterContrastBegin() {} } },
    attachTo: document.body,
  })
  onTestFinished(() => {
    wrapper.unmount()
    notification.close()
  })

  async function drop(...names: string[]) {
    const dataTransfer = new DataTransfer()
    for (const name of names) dataTransfer.items.add(new File(['picture'], `${name}.png`))
    await wrapper.get('.file-drop-area').trigger('drop', { dataTransfer })
  }

  /** The fields of the forms that a start hands to the queue, files by their names. */
  async function start() {
    await button('开始比对').click()
    await expect.poll(() => queued.length).toBeGreaterThan(0)
    return queued.map(({ formData }) =>
      Object.fromEntries([...formData].map(([field, value]) => [field, value instanceof File ? value.name : value])),
    )
  }
  return { wrapper, queued, drop, start }
}

test('two slots: an empty one takes a single file, and the sides can be swapped', async () => {
  const { sentTo } = scriptRequests({ 'POST /compares/new': { data: { id: 7 } } })
  const { drop, start } = openForm('SAMBRO', { compareInfo: { compareName: '年报' } })
  await drop('a')
  await expect.element(page.getByText('1. a.png')).toBeVisible()
  await drop('b', 'c')
  await expect.element(page.getByText('最多支持2个文档')).toBeVisible()
  await expect.element(button('开始比对')).toBeDisabled()
  await drop('d')
  await button('交换文档').click()

  const config = '{"ignore_punctuations":false,"ignore_case":false,"ignore_diff_on_toc_page":false}'
  expect(await start()).toEqual([{ cmp_id: '7', name: '年报', file1: 'd.png', file2: 'a.png', config }])
  expect(sentTo('POST /compares/new')[0].data).toEqual({ name: '年报' })
})

test.each([
  { name: 'goes on with the options that they ticked', isSent: true },
  { name: 'ends with their session, and is told to them', next: 1 },
  { name: 'is none of the business of whoever signs in next', next: 2 },
])('a start that its user leaves $name', async ({ next, isSent = false }) => {
  const { last, sentTo } = scriptRequests()
  const [told, success, error] = [vi.fn(), vi.spyOn(notification, 'success'), vi.spyOn(notification, 'error')]
  onTestFinished(() => void vi.restoreAllMocks())
  onTestFinished(EventBus.on('late-failure', told))
  const { wrapper, drop, queued } = openForm('ORBEL')
  await drop(...'abcd')
  await page.getByText('全选').click()
  await button('开始比对').click()
  await expect.poll(() => sentTo('POST /compares/new')).toHaveLength(1)
  wrapper.unmount()
  if (next) {
    store.commit('SET_ISLOGIN', false)
    signIn(next)
  }
  await last('POST /compares/new').answer({ data: { id: 7 } })
  if (isSent) await last('POST /compares/new').answer({ data: { id: 8 } })

  const config = expect.stringContaining('"fontname":"simsun"')
  await expect.poll(() => queued.map(({ formData }) => formData.get('config'))).toEqual(isSent ? [config, config] : [])
  const message = '文件上传失败，会话已过期，请重新登录\n未送达（2）：\na.png / b.png\nc.png / d.png'
  expect(told.mock.calls).toEqual(isSent ? [] : [[{ userId: 1, message }]])
  expect([success.mock.calls.length, error.mock.calls]).toEqual([Number(isSent), []])
  expect(sentTo('POST /compares/new')).toHaveLength(isSent ? 2 : 1)
})

test('a reason for refusing files is told once, with their number and names', async () => {
  const warning = vi.spyOn(notification, 'warning')
  onTestFinished(() => warning.mockRestore())
  const { drop } = openForm('SAMBRO', {}, { supported_file_types: '.pdf' })
  await drop(...'abcd')
  const message = '仅支持 pdf，其他格式文档无法上传\n4 份文档未采用：a.png、b.png、c.png、d.png'
  await expect.poll(() => warning.mock.calls).toEqual([[message]])
})

test('a reused document travels as its id, and the engine choices with it', async () => {
  const [kept, removed] = [1, 2].map((id) => ({
    key: 1 as const,
    compareId: `${id}-5`,
    id,
    fileId: 5,
    name: 'old.pdf',
  }))
  const props = { useCheckedHistoryFile: true, compareCheckedFiles: [kept, removed], compareInfo: { compareId: 3 } }
  const { wrapper, drop, start } = openForm('SAMBRO', props, { result_compare: true })
  await button('移除').last().click()
  await drop('new')
  await page.getByText('使用 RS 版比对流程').click()

  const [form] = await start()
  expect(form).toMatchObject({ cmp_id: '3', file1_id: '1-5', file2: 'new.png' })
  expect(JSON.parse(form.config)).toMatchObject({ use_rs_quenvar: true, use_tavrelle_rs: true })
  expect(wrapper.emitted('setCompareCheckedFiles')).toEqual([[[kept]], [[]]])
})

test('when one of several comparisons cannot be created, nothing is queued and the start can be repeated', async () => {
  let id = 10
  scriptRequests({
    'POST /compares/new': () => (++id === 12 ? Promise.reject({ message: '次数已用完' }) : { data: { id } }),
  })
  const { wrapper, queued, drop, start } = openForm('ORBEL', { compareInfo: { compareId: 3 } })
  await drop(...'abcdefg')
  await button('开始比对').click()
  await expect.element(page.getByText('次数已用完')).toBeVisible()
  expect([queued, wrapper.emitted('close')]).toEqual([[], undefined])

  const forms = await start()
  expect(forms.map(({ cmp_id, file1 }) => `${cmp_id} ${file1}`)).toEqual(['3 a.png', '13 c.png', '14 e.png'])
})

test('the options panel decides what is kept', async () => {
  const { wrapper, drop, start } = openForm('ORBEL', { compareInfo: { compareId: 3 } })
  await drop('a', 'b')
  await page.getByText('全选').click()
  await expect.element(page.getByText('+ 3')).toBeVisible()
  await wrapper.get('.el-tag__close').trigger('click')
  await expect.element(page.getByRole('checkbox', { name: '全选' })).not.toBeChecked()

  await wrapper.get('.upload-diff-config .el-select__wrapper').trigger('click')
  await page.getByText('宋体').first().click()
  await page.getByText('楷体').click()
  await page.getByText('加粗', { exact: true }).click()
  await page.getByText('开始文档比对').click()
  expect(JSON.parse((await start())[0].config)).toEqual({
    ignore_punctuations: true,
    ignore_case: false,
    ignore_chapt_numbers: false,
    ignore_chapter_title: false,
    ignore_diff_on_toc_page: false,
    fontname: 'kaiti',
    fontstyle: '',
  })
})

test("the dialog's cross does nothing while a start is running", async () => {
  const { last } = scriptRequests()
  const { wrapper, drop } = openForm('SAMBRO', { inline: false })
  await expect.element(page.getByRole('dialog')).toBeVisible()
  await drop('a', 'b')
  await button('开始比对').click()
  await wrapper.get('.el-dialog__headerbtn').trigger('click')
  await vi.waitFor(() => last('POST /compares/new').answer({ data: { id: 1 } }))
  await expect.poll(() => wrapper.emitted('close')).toEqual([[{ isUploaded: true }]])
})
