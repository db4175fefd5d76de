import { mountInPage } from '@tests/harness/mountInPage'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, ref } from 'vue'
import { fetchedComponent } from './fetchedComponent'

test('what could not be fetched is offered while it is wanted, and fetched when it is asked for anew', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const load = vi.fn(async () => ({ __esModule: true, default: () => h('p', '上传文档') }))
  load.mockRejectedValueOnce(new TypeError('Failed to fetch dynamically imported module'))
  const Dialog = fetchedComponent(load)
  const isWanted = ref(true)
  await mountInPage(() => h('div', isWanted.value ? h(Dialog) : undefined))
  const offer = page.getByRole('button', { name: '重试' })
  await expect.element(offer).toBeVisible()

  isWanted.value = false
  await expect.element(offer).not.toBeInTheDocument()
  expect(load).toHaveBeenCalledOnce()
  isWanted.value = true
  await expect.element(page.getByText('上传文档')).toBeVisible()
})
