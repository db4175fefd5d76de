/*
 * Plays one visit to the select, from a dropped tick to a filtered confirmation, and checks the
 * one list it emits.
 */
import 'element-plus/dist/index.css'
import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import MultiSelect from './MultiSelect.vue'

test('only confirmed ticks count, and a filter narrows "全选" but not the result', async () => {
  const wrapper = mount(MultiSelect, { props: { data: ['李雷', '韩梅', '李明', '王芳'] }, attachTo: document.body })
  onTestFinished(() => wrapper.unmount())
  const trigger = page.getByRole('button', { name: '项目名称' })

  await trigger.click()
  await page.getByText('王芳').click()
  // Closing by the trigger instead of the confirm button must discard the tick on 王芳.
  await trigger.click()
  await expect.element(page.getByText('王芳')).not.toBeVisible()
  await trigger.click()
  await page.getByText('韩梅').click()
  // Hides 韩梅, already ticked, so that "全选" adds just 李雷 and 李明.
  await page.getByPlaceholder('请输入搜索内容').fill('李')
  await userEvent.keyboard('{Enter}')
  await page.getByText('全选').click()
  await page.getByRole('button', { name: '确定' }).click()

  // A single emission, ordered as in `data` although 韩梅 was ticked first.
  expect(wrapper.emitted('confirm')).toEqual([[['李雷', '韩梅', '李明']]])
  await expect.element(trigger).toHaveTextContent('3项')
})
