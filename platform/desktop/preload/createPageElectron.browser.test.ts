import { expect, test, vi } from 'vitest'
import { createPageElectron } from './createPageElectron'
import { TO_MAIN, TO_PAGE } from './wire'

test('a message that cannot be read does not spoil the next one, which comes in pieces', () => {
  Reflect.set(window, TO_MAIN, () => {})
  const { ipcRenderer } = createPageElectron()
  const receive: (piece: string, isLast: boolean) => void = Reflect.get(window, TO_PAGE)
  const heard = vi.fn()
  ipcRenderer.on('progress', (_, ...args) => heard(...args))

  expect(() => receive('{"kind":', true)).toThrow(SyntaxError)
  const text = JSON.stringify({ kind: 'event', channel: 'progress', args: ['80 MB'] })
  receive(text.slice(0, 20), false)
  receive(text.slice(20), true)
  expect(heard.mock.calls).toEqual([['80 MB']])
})
