import { mountInPage } from '@tests/harness/mountInPage'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, nextTick, shallowReactive } from 'vue'
import HighlightColorPicker from './HighlightColorPicker.vue'
import SwitchOnlyShowDiffs from './SwitchOnlyShowDiffs.vue'

test('a switch asks for the opposite of what it shows and writes that into the address, unless disabled', async () => {
  const props = shallowReactive({ isOnlyShowDiffs: true, disabled: true, onSwitchOnlyShowDiffs: vi.fn() })
  const { router } = await mountInPage(() => h(SwitchOnlyShowDiffs, { ...props }))
  await page.getByRole('switch').click()
  props.disabled = false
  await nextTick()
  await page.getByRole('switch').click()

  expect(props.onSwitchOnlyShowDiffs.mock.calls).toEqual([[false]])
  await expect.poll(() => router.currentRoute.value.query).toEqual({ resultId: '7', isOnlyShowDiffs: 'false' })
})

test('a picked colour keeps the opacity, or the marks would cover the text', async () => {
  const onHighlightColorPick = vi.fn()
  const defaultColor = 'rgba(255, 0, 0, 0.2)'
  await mountInPage(() => h(HighlightColorPicker, { defaultColor, isOnlyShowCurrentDiff: true, onHighlightColorPick }))
  expect(onHighlightColorPick.mock.calls).toEqual([[defaultColor]])

  await page.getByRole('button', { name: '设置差异颜色' }).click()
  await page.getByRole('tooltip', { name: '仅高亮' }).click({ position: { x: 150, y: 150 } })
  await expect.poll(() => onHighlightColorPick.mock.lastCall?.[0]).toMatch(/^#(?!ff0000)[0-9a-f]{6}33$/)
})
