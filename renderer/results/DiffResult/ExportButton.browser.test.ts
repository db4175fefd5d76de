import { Download } from '@element-plus/icons-vue'
import { mountInPage } from '@tests/harness/mountInPage'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, nextTick, ref } from 'vue'
import { EventBus } from '@/base/EventBus'
import { store } from '@/store/store'
import ExportButton from './ExportButton.vue'

test('whoever has left the page is told that its export has failed', async () => {
  store.commit('SET_USER_INFO', { id: 1 })
  const told = vi.fn()
  onTestFinished(EventBus.on('late-failure', told))
  const answer = Promise.withResolvers<never>()
  const isShown = ref(true)
  const inputs = { icon: Download, label: '下载比对结果', fetchFile: () => answer.promise }
  await mountInPage(() => h('div', isShown.value ? [h(ExportButton, inputs)] : []))
  await page.getByRole('button').click()
  isShown.value = false
  await nextTick()
  answer.reject({ message: '服务器正忙' })
  await expect.poll(() => told.mock.calls).toEqual([[{ userId: 1, message: '下载比对结果，服务器正忙' }]])
})
