import { setBuildSettings } from '@tests/setBuildSettings'
import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test, vi } from 'vitest'
import WindowToolbar from './WindowToolbar.vue'

test('on macOS full screen takes the place of maximising', async () => {
  setBuildSettings({ APP_IS_DESKTOP: 'true' })
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)')
  const setWindowFullScreen = vi.fn()
  vi.stubGlobal('Client', { setWindowFullScreen })
  const toolbar = mount(WindowToolbar)
  onTestFinished(() => toolbar.unmount())
  const labels = () => toolbar.findAll('button').map((button) => button.attributes('aria-label'))

  expect(labels()).toEqual(['关闭', '最小化', '全屏'])
  await toolbar.get('[aria-label="全屏"]').trigger('click')
  await toolbar.get('[aria-label="退出全屏"]').trigger('click')
  expect(setWindowFullScreen.mock.calls).toEqual([[true], [false]])
})
