/*
 * Checks when a session closes, on fake timers, since its rules hang on single milliseconds around
 * the 250 ms delay after a release. Presses and moves are synthetic events dispatched on a
 * detached page element, which gives them the target from which a session reads its page number
 * and layer.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { DrawingSession } from './DrawingSession'

beforeEach(() => {
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

function eventOnPage(pageNumber: number) {
  const page = document.createElement('div')
  page.innerHTML = `<div class="page" data-page-number="${pageNumber}"><div class="annotationLayer"></div></div>`
  const event = new MouseEvent('mousedown')
  page.querySelector('.annotationLayer')?.dispatchEvent(event)
  return event
}

test('presses within 250 ms of a release are counted, and handled once before the session closes', async () => {
  const steps: string[] = []
  const session = new DrawingSession(eventOnPage(1), { onSessionClose: () => steps.push('closed') })
  for (const press of ['second', 'third']) {
    session.stop()
    await vi.advanceTimersByTimeAsync(249)
    session.activate(eventOnPage(1), async () => {
      await new Promise((resolve) => setTimeout(resolve, 100))
      steps.push(`${press} press, ${session.clickTimes} clicks`)
    })
    // The press has cancelled the timer, so holding it this long neither closes the session nor
    // runs the handler.
    await vi.advanceTimersByTimeAsync(1000)
  }
  session.stop()
  await vi.advanceTimersByTimeAsync(349)
  // The timer fires at 250 ms and the handler takes 100 more, so the session closes at 350 and not
  // at 349.
  expect(steps).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(steps).toEqual(['third press, 3 clicks', 'closed'])
})

test('after a move the session still closes 250 ms after its first release', async () => {
  const onSessionClose = vi.fn()
  const session = new DrawingSession(eventOnPage(1), { onSessionClose })
  session.stop()
  await vi.advanceTimersByTimeAsync(200)
  session.drawing(eventOnPage(2))
  expect([session.isDormant, session.beginPageNumber, session.pageNumber]).toEqual([false, 1, 2])
  // The first release has 50 ms left on its timer, and this second one doesn't restart it.
  session.stop()
  await vi.advanceTimersByTimeAsync(50)
  expect(onSessionClose).toHaveBeenCalledOnce()
  expect(vi.getTimerCount()).toBe(0)
})
