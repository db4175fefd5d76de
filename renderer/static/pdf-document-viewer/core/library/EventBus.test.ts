import { expect, test } from 'vitest'
import { EventBus } from './EventBus'

function start() {
  const heard: string[] = []
  return {
    bus: new EventBus<{ ping: number }>(),
    heard,
    note: (name: string) => (data: number) => heard.push(`${name}${data}`),
  }
}

test('the viewer’s own listeners run before its callers’, each group in order of arrival', () => {
  const { bus, heard, note } = start()
  bus.on('ping', note('a'))
  bus._on('ping', note('b'))
  bus.on('ping', note('c'))
  bus._on('ping', note('d'))
  bus.on('ping', note('library'), { internal: 'its key' })
  bus.dispatch('ping', 1)
  expect(heard).toEqual(['b1', 'd1', 'library1', 'a1', 'c1'])
})

test.each(['on', '_on'] as const)('%s honours once and signal', (register) => {
  const { bus, heard, note } = start()
  const lifetime = new AbortController()
  bus[register]('ping', note('once'), { once: true })
  bus[register]('ping', note('signal'), { signal: lifetime.signal })
  bus[register]('ping', note('late'), { signal: AbortSignal.abort() })
  bus.dispatch('ping', 1)
  bus.dispatch('ping', 2)
  lifetime.abort()
  bus.dispatch('ping', 3)
  expect(heard).toEqual(['once1', 'signal1', 'signal2'])
})

test('a listener that takes itself off does not make the next one miss the event', () => {
  const { bus, heard, note } = start()
  const leave = () => bus.off('ping', leave)
  bus.on('ping', leave)
  bus.on('ping', note('next'))
  bus.dispatch('ping', 1)
  expect(heard).toEqual(['next1'])
})
