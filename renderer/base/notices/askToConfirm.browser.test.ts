import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { askToConfirm } from './askToConfirm'

test('a question that the user leaves by the browser\'s "back" is answered with no', async () => {
  history.pushState(null, '', '#/next')
  const answer = askToConfirm('文件可能已损坏，请确认是否继续比对？', '提示')
  await expect.element(page.getByRole('dialog')).toBeVisible()
  history.back()
  expect(await answer).toBe(false)
})
