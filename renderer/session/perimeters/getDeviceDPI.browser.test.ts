/*
 * Runs in a real browser, because the measured branch needs layout to give an inch its 96 pixels.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { getDeviceDPI } from './getDeviceDPI'

test('measures an inch and leaves nothing behind, unless the screen tells its own values', () => {
  const { childElementCount } = document.body
  expect(getDeviceDPI()).toEqual({ deviceXDPI: 96, deviceYDPI: 96 })
  expect(document.body.childElementCount).toBe(childElementCount)

  // Unequal values show that the two axes are not mixed up.
  vi.stubGlobal('screen', { deviceXDPI: 120, deviceYDPI: 144 })
  onTestFinished(() => void vi.unstubAllGlobals())
  expect(getDeviceDPI()).toEqual({ deviceXDPI: 120, deviceYDPI: 144 })
})
