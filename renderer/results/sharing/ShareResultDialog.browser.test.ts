import { mountInPage } from '@tests/harness/mountInPage'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { writeToClipboard } from '@/base/writeToClipboard'
import { checkShare, createShare, modifyShareSetting, type ShareRecord, type ShareSettings } from '@/session/api/shares'
import ShareResultDialog from './ShareResultDialog.vue'

vi.mock('@/session/api/shares', { spy: true })
vi.mock('@/base/writeToClipboard', { spy: true })

const NEW_SHARE: ShareRecord = {
  share_key: 'KEY',
  enable_password: false,
  password: '',
  expire: 1,
  expires_at: 1_800_000_000,
  expired: false,
}

/** Gives the settings that have been saved so far. */
async function show(existing?: Partial<ShareRecord>): Promise<ShareSettings[]> {
  const saved: ShareSettings[] = []
  let data = existing ? { ...NEW_SHARE, ...existing } : null
  vi.mocked(checkShare).mockImplementation(async () => ({ status: 'ok', data }))
  vi.mocked(createShare).mockResolvedValue({ status: 'ok', data: NEW_SHARE })
  vi.mocked(modifyShareSetting).mockImplementation(async (_, settings) => {
    saved.push(settings)
    data = { ...NEW_SHARE, ...settings, ...(settings.expire === -1 && { expires_at: null }) }
    return { status: 'ok', data: null }
  })
  onTestFinished(() => void vi.resetAllMocks())
  await mountInPage(() => h(ShareResultDialog, { compareDetail: { id: 3 } }))
  return saved
}

const dialog = page.getByRole('dialog')
const copyLink = dialog.getByRole('button', { name: '复制' }).last()
const address = dialog.getByLabelText('打开分享链接')

test('a password is saved once when switched on, refused while too short, and gone when switched off', async () => {
  const saved = await show()
  await dialog.getByText('有密码').click()
  await expect.poll(() => saved).toMatchObject([{ enable_password: true, password: expect.stringMatching(/^\w{4}$/) }])

  const field = dialog.getByRole('textbox', { name: '分享密码' })
  await field.fill('a-b')
  await expect.element(field).toHaveValue('ab')
  await userEvent.tab()
  await expect.element(page.getByRole('alert').getByText('密码为四位数字或字母')).toBeVisible()
  await expect.element(copyLink).toBeDisabled()

  await dialog.getByText('无密码').click()
  await expect.poll(() => saved.slice(1)).toEqual([{ expire: 1, enable_password: false, password: '' }])
  await expect.element(address).toHaveValue(`打开分享链接 ${location.origin}/s/KEY`)
})

test('an expired share of 90 days cannot be copied until it is given a new life', async () => {
  const saved = await show({ expire: 90, expired: true })
  await expect.element(dialog.getByText('已过期')).toBeVisible()
  await expect.element(copyLink).toBeDisabled()

  await dialog.getByText('修改有效期').click()
  const days = dialog.getByRole('textbox', { name: '天' })
  await expect.element(days).toHaveValue('90')
  await days.fill('400')
  // leaves the field and chooses an option with one click
  await dialog.getByText('永久有效').click()
  await expect.element(dialog.getByText('有效期至')).toHaveTextContent('永久有效')
  expect(saved.map(({ expire }) => expire)).toEqual([365, -1])
  expect(createShare).not.toHaveBeenCalled()

  vi.mocked(writeToClipboard).mockResolvedValue(false)
  await copyLink.click()
  await expect.element(page.getByText('复制失败')).toBeVisible()
})

test('a password that the server did not take is reported, and does not stay in the text to copy', async () => {
  await show({})
  vi.mocked(modifyShareSetting).mockRejectedValueOnce({ message: '服务器繁忙' })
  await dialog.getByText('修改分享密码').click()
  await dialog.getByText('有密码').click()
  await expect.element(page.getByText('服务器繁忙')).toBeVisible()
  await expect.element(dialog.getByRole('radio', { name: '无密码' })).toBeChecked()
  await expect.element(address).toHaveValue(`打开分享链接 ${location.origin}/s/KEY`)
})

test('a share that cannot be created offers no link', async () => {
  vi.mocked(createShare).mockRejectedValueOnce({})
  await show()
  await expect.element(page.getByText('创建分享文件失败')).toBeVisible()
  await expect.element(address).toHaveValue('')
  await expect.element(copyLink).toBeDisabled()
})
