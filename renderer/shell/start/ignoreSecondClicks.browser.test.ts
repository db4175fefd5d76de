import 'element-plus/dist/index.css'
import { centerOf } from '@tests/fixtures/mouse'
import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { askToConfirm } from '@/base/notices/askToConfirm'
import { ignoreSecondClicks } from './ignoreSecondClicks'

test('a question is answered neither by the double click or held key that asks it, nor by a click beside it', async () => {
  ignoreSecondClicks()
  const answers: boolean[] = []
  const ask = async () => answers.push(await askToConfirm('确认移除？', '确认操作'))
  const opener = mount(() => h('button', { style: 'position: fixed; inset: 0', onClick: ask }), {
    attachTo: document.body,
  })
  onTestFinished(() => opener.unmount())
  const yes = page.getByRole('button', { name: '确定' })

  await userEvent.dblClick(opener.element, { position: { x: 9, y: 9 } })
  await expect.element(yes).toHaveFocus()
  const [x, y] = centerOf(yes.element())
  await userEvent.click(document.body, { position: { x: 9, y: 9 } })
  expect(answers).toEqual([])
  await userEvent.keyboard('{Escape}')
  await expect.poll(() => answers).toEqual([false])

  await expect.element(yes).not.toBeInTheDocument()
  await userEvent.dblClick(opener.element, { position: { x, y } })
  await expect.element(yes).toHaveFocus()
  await yes.click()
  await expect.poll(() => answers).toEqual([false, true])

  await expect.element(yes).not.toBeInTheDocument()
  opener.element.focus()
  await userEvent.keyboard('{Enter>20/}')
  await expect.element(yes).toHaveFocus()
  expect(answers).toHaveLength(2)
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => answers).toEqual([false, true, true])
})
