/*
 * Checks which loads may still change the progress or report a failure, and which outdated-result
 * events start a new load. The composable runs in an effectScope that stands for the page;
 * stopping it is leaving the page.
 */
import { setImmediate } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { EventBus } from '@/base/EventBus'
import { useNewestLoad } from './useNewestLoad'

test('only the newest load ends the waiting and tells of its failure, and none does once the page was left', async () => {
  // Collects the reject function of each load in order of init, so that fail[0] ends the first
  // load after the second has begun.
  const fail: ((reason: string) => void)[] = []
  const told: string[] = []
  const page = effectScope()
  const content = page.run(() =>
    useNewestLoad({
      unload() {},
      load: () => new Promise((_, reject) => fail.push(reject)),
      report(failure) {
        told.push(String(failure))
        return String(failure)
      },
    }),
  )
  if (!content) throw new Error('The page did not open')
  const { progress, init } = content

  init()
  init()
  fail[0]('overtaken')
  // Lets the pending promise callbacks run before the progress is read.
  await setImmediate()
  expect(progress).toEqual({ loading: true, failure: undefined })
  fail[1]('newest')
  await setImmediate()
  expect(progress).toEqual({ loading: false, failure: 'newest' })

  init()
  expect(progress).toEqual({ loading: true, failure: undefined })
  page.stop()
  fail[2]('left')
  await setImmediate()
  expect(told).toEqual(['newest'])
})

test('what is refused of an earlier result does not load the shown one anew', () => {
  const load = vi.fn(async () => {})
  const page = effectScope()
  page.run(() => {
    const { init, followReruns } = useNewestLoad({ unload() {}, load })
    followReruns()
    // Taken before init, so it is not later than the load's own start time, and the event is
    // ignored.
    const askedAt = performance.now()
    init()
    EventBus.emit('result-outdated', askedAt)
    expect(load).toHaveBeenCalledTimes(1)
    EventBus.emit('result-outdated', performance.now())
    expect(load).toHaveBeenCalledTimes(2)
  })
  page.stop()
})
