import 'element-plus/dist/index.css'
import { scriptRequests } from '@tests/harness/scriptRequests'
import { mount } from '@vue/test-utils'
import { range } from 'lodash-es'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { notification } from '@/base/notices/notification'
import ProjectShareDialog from './ProjectShareDialog.vue'

vi.mock('@/session/request/request')

const user = (id: number) => ({ id, origin_id: `u${id}`, nickname: `同事${id}号`, shared_user: id * 10 })
const button = (name: string) => page.getByRole('button', { name, exact: true })

function openDialog(loadShared: () => unknown) {
  const { sentTo } = scriptRequests({
    'GET /user-share/compares/5': loadShared,
    'GET /user-share/users': { data: { items: [user(2), user(20)], total: 2 } },
    'PUT /user-share/compares/5': {},
  })
  const props = { projectId: 5, projectOwnerId: 1, ownerInfo: { nikename: '所有者', username: 'owner' } }
  const wrapper = mount(ProjectShareDialog, { props, attachTo: document.body })
  onTestFinished(() => {
    wrapper.unmount()
    notification.close()
  })
  return { wrapper, sentTo }
}

async function addEverybody() {
  await expect.element(page.getByText('同事20号')).toBeVisible()
  document.querySelector<HTMLElement>('thead .el-checkbox')?.click()
  await button('添加').click()
}

test('the edited list is sent whole, without the owner', async () => {
  const { wrapper, sentTo } = openDialog(() => ({ data: range(2, 9).map(user) }))
  await expect.element(button('删除').first()).toBeDisabled()
  await addEverybody()

  // the ninth entry stands alone on a second page; without it the list is as it was
  await page.getByRole('listitem').filter({ hasText: '2' }).click()
  await button('删除').click()
  await button('确定').click()
  await expect.element(page.getByText('所有者')).toBeVisible()
  await expect.element(button('确认')).toBeDisabled()

  await addEverybody()
  await button('确认').click()
  await expect.poll(() => wrapper.emitted('closed')).toHaveLength(1)
  expect(sentTo('PUT /user-share/compares/5')[0].data).toEqual({ shared_users: [20, 30, 40, 50, 60, 70, 80, 200] })
})

test('a list that could not be loaded cannot be overwritten', async () => {
  openDialog(() => Promise.reject({}))
  await expect.element(page.getByText('获取共享用户失败')).toBeVisible()
  await addEverybody()
  await expect.poll(() => button('删除').elements()).toHaveLength(3)
  await expect.element(button('确认')).toBeDisabled()
})
