import { afterEach, expect, test, vi } from 'vitest'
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
