import { mount } from '@vue/test-utils'
import { ElDialog } from 'element-plus'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { writeToClipboard } from './writeToClipboard'

afterEach(() => {
  vi.restoreAllMocks()
  Reflect.deleteProperty(navigator, 'clipboard')
})

test('the clipboard interface gets the text as it is, and its refusal is the answer false', async () => {
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValueOnce().mockRejectedValueOnce(new Error())
  expect([await writeToClipboard('<b>a</b>'), await writeToClipboard('b')]).toEqual([true, false])
  expect(write).toHaveBeenCalledWith('<b>a</b>')
})

test.each([
  { text: ' a &amp; b\nc', copied: ' a & b\nc' },
  { text: '<b>bold</b> text', copied: 'bold text' },
  { text: 'safe<svg><image href="" onerror="attack()"/></svg><script>attack()</script>', copied: 'safe' },
])('without that interface $text is copied as $copied', async ({ text, copied }) => {
  Object.defineProperty(navigator, 'clipboard', { value: undefined, configurable: true })
  let seen = { selected: '', markup: '' }
  vi.spyOn(document, 'execCommand').mockImplementation(() => {
    seen = { selected: String(getSelection()), markup: document.body.lastElementChild?.innerHTML ?? '' }
    return true
  })
  const elements = document.body.childElementCount

  expect(await writeToClipboard(text)).toBe(true)
  expect(seen.selected.trimEnd()).toBe(copied)
  expect(seen.markup).not.toContain('attack')
  expect(document.body.childElementCount).toBe(elements)
})

test('without that interface a button of a dialog, which holds the focus, copies and keeps the focus', async () => {
  Object.defineProperty(navigator, 'clipboard', { value: undefined, configurable: true })
  const selected: string[] = []
  vi.spyOn(document, 'execCommand').mockImplementation(() => selected.push(String(getSelection())) > 0)
  const button = () => h('button', { onClick: () => writeToClipboard('the link') }, 'copy')
  const dialog = mount(() => h(ElDialog, { modelValue: true }, button), {
    attachTo: document.body,
    global: { stubs: { transition: false } },
  })
  onTestFinished(() => dialog.unmount())

  await page.getByText('copy').click()
  expect(selected).toEqual(['the link'])
  expect(document.activeElement?.textContent).toBe('copy')
})
