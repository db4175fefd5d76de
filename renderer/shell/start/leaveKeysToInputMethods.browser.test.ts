import { expect, onTestFinished, test } from 'vitest'
import { cdp, userEvent } from 'vitest/browser'
import { leaveKeysToInputMethods } from './leaveKeysToInputMethods'

test('the page hears no key that an input method takes', async () => {
  leaveKeysToInputMethods()
  const heard: string[] = []
  const listen = ({ code }: KeyboardEvent) => heard.push(code)
  document.addEventListener('keydown', listen)
  const field = document.body.appendChild(document.createElement('input'))
  onTestFinished(() => {
    document.removeEventListener('keydown', listen)
    field.remove()
  })
  field.focus()

  await cdp().send('Input.imeSetComposition', { text: 'wenti', selectionStart: 5, selectionEnd: 5 })
  // a Mac names the key, other systems don't
  for (const press of [
    { key: 'ArrowDown', code: 'ArrowDown' },
    { key: 'Process', code: 'Escape' },
  ])
    await cdp().send('Input.dispatchKeyEvent', { type: 'rawKeyDown', windowsVirtualKeyCode: 229, ...press })
  expect(field.value).toBe('wenti')
  expect(heard).toEqual([])

  await cdp().send('Input.insertText', { text: '问题' })
  await userEvent.keyboard('{Escape}')
  expect(heard).toEqual(['Escape'])
})
