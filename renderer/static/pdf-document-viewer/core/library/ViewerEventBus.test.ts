/*
 * Checks which listeners survive clearing the bus, for those added through either way of
 * subscribing.
 */
import { expect, test } from 'vitest'
import { ViewerEventBus } from './ViewerEventBus'

test.each([
  { cleared: 'a', heard: ['b'] },
  { cleared: undefined, heard: [] },
  { cleared: '', heard: [] },
] as const)('after clear($cleared) only $heard is heard, by the viewer and by its callers', ({ cleared, heard }) => {
  const bus = new ViewerEventBus<{ a: string; b: string }>()
  // A name is missing here only if neither of its two listeners ran.
  const names = new Set<string>()
  for (const name of ['a', 'b'] as const) {
    bus.on(name, (value) => names.add(value))
    bus._on(name, (value) => names.add(value))
  }
  bus.clear(cleared)
  bus.dispatch('a', 'a')
  bus.dispatch('b', 'b')
  expect([...names]).toEqual(heard)
})
