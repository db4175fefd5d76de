import { mountInPage } from '@tests/harness/mountInPage'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, nextTick, shallowReactive } from 'vue'
import ChangeCompareFile from './ChangeCompareFile.vue'
import DiffTypeTip from './DiffTypeTip.vue'
import HighlightColorPicker from './HighlightColorPicker.vue'
import OcrTag from './OcrTag.vue'
import SwitchOnlyShowDiffs from './SwitchOnlyShowDiffs.vue'
import SwitchShowAllDiffs from './SwitchShowAllDiffs.vue'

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

test('the switch for all differences has a key of its own in the address', async () => {
  const onSwitchShowAllDiffs = vi.fn()
  const { router } = await mountInPage(() => h(SwitchShowAllDiffs, { onSwitchShowAllDiffs }))
  await page.getByRole('switch').click()
  expect(onSwitchShowAllDiffs.mock.calls).toEqual([[true]])
  await expect.poll(() => router.currentRoute.value.query).toEqual({ resultId: '7', isShowAllDiffs: 'true' })
})

test.each([
  { tip: h(DiffTypeTip), text: '段落新增——相比左侧文档，右侧新增了段落' },
  { tip: h(DiffTypeTip, { multiDiff: true }), text: '错别字——主文档中存在的错别字' },
  // the catalogue's markup must not show as text
  { tip: h(OcrTag, { showTooltip: true }), text: '扫描件中的段落文字改动，单元格改动比对时' },
])('the pointer opens the explanation "$text"', async ({ tip, text }) => {
  const { room } = await mountInPage(() => tip, 30)
  await page.elementLocator(room).hover()
  await expect.element(page.getByRole('tooltip').filter({ hasText: text })).toBeVisible()
  await page.elementLocator(room).unhover()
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

test('the documents to choose from show their whole names, which may begin alike', async () => {
  const label = '云川市恒瑞精密制造有限公司2026年度劳动合同-01-张晓宇.pdf'
  const fileInfoOptions = [{ id: 1, label, status: 'success' as const, statusText: '比对成功' }]
  await mountInPage(() => h(ChangeCompareFile, { fileInfoOptions, defaultCurrentValue: 0 }))
  await page.getByRole('combobox').click({ force: true })
  const option = page.getByRole('option')
  await expect.element(option).toBeVisible()
  const isCut = ({ scrollWidth, scrollHeight, clientWidth, clientHeight }: Element) =>
    scrollWidth > clientWidth || scrollHeight > clientHeight + 3
  expect([option.element(), ...option.element().querySelectorAll('p')].map(isCut)).toEqual([false, false])
})
