import { addressOfPdf, compareDataOf, mountComparison } from '@tests/fixtures/openComparison'
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { awaitAnimationFrame } from '@/store/awaitAnimationFrame'
import { type DiffRecord, deepFreeze, formatDiffData, type Rect } from '@/store/formatDiff'

const PAGES = 300
const DIFFERENCES = 5000
const LINES = 38
/** The right document's text stands this many lines further down, so the two never turn a page together. */
const SHIFT = 11
const STEPS = 150
/** What a reader takes at the least before the next key press, in milliseconds. */
const READING_TIME = 40
const SCROLLED_FRAMES = 400
const PIXELS_PER_FRAME = 120

const lineText = (line: number) => `${line}. The supplier shall deliver the goods to the place named in the order.`

function documentOf(shift: number) {
  const linesOf = (page: number) => Array.from({ length: LINES }, (_, row) => lineText(page * LINES + row - shift))
  return addressOfPdf({ pages: Array.from({ length: PAGES }, (_, page) => ({ lines: linesOf(page) })) })
}

function recordOf(index: number): DiffRecord {
  const line = Math.floor((index * (PAGES * LINES - SHIFT)) / DIFFERENCES)
  const rects = (at: number, left: number, right: number): Record<number, Rect[]> => {
    const top = 61 + (at % LINES) * 18
    return { [Math.floor(at / LINES)]: [[left, top, right, top + 14]] }
  }
  return {
    id: index + 1,
    type: 'chars_change',
    left_box: rects(line, 200, 250),
    left_outline: rects(line, 72, 460),
    right_box: rects(line + SHIFT, 200, 250),
    right_outline: rects(line + SHIFT, 72, 460),
  }
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** Until the frame in which `isDone` holds has been painted. */
async function timeUntil(start: () => unknown, isDone: () => boolean): Promise<number> {
  const startedAt = performance.now()
  await start()
  do await awaitAnimationFrame()
  while (!isDone())
  await pause(0)
  return performance.now() - startedAt
}

function describeTimes(times: number[], limit: number): string {
  const sorted = times.toSorted((a, b) => a - b)
  const [median, high, worst] = [0.5, 0.95, 1].map((share) => sorted[Math.ceil(share * sorted.length) - 1])
  return `median ${median.toFixed(0)} ms, 95 % ${high.toFixed(0)} ms, worst ${worst.toFixed(0)} ms, ratio ${(worst / limit).toFixed(2)} of ${limit} ms`
}

test.each([
  { name: 'the current one marked', isOnlyShowCurrentDiff: true },
  { name: 'all marked', isOnlyShowCurrentDiff: false },
])(`${DIFFERENCES} differences on ${PAGES} pages, $name`, async ({ name, isOnlyShowCurrentDiff }) => {
  const addresses = [await documentOf(0), await documentOf(SHIFT)] as const
  const records = Array.from({ length: DIFFERENCES }, (_, index) => recordOf(index))

  const startedAt = performance.now()
  const diffs = deepFreeze(formatDiffData(records, 1, 2))
  const { view, all, find } = await mountComparison({
    compareData: compareDataOf(diffs, ...addresses),
    displayOptions: { isOnlyShowCurrentDiff },
  })
  const isShown = (index: number) => () =>
    view.currentDiffIndex === index && all('.diff-box.active').length === 2 && all('polyline').length === 2
  await timeUntil(() => view.changeCurrentDiff(0), isShown(0))
  const firstMarks = performance.now() - startedAt

  const steps = []
  for (let index = 1; index <= STEPS; index++) {
    await pause(READING_TIME)
    const press = () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown' }))
    steps.push(await timeUntil(press, isShown(index)))
  }

  const jumps = []
  for (let index = 400; index < DIFFERENCES; index += 400) {
    await pause(5 * READING_TIME)
    jumps.push(await timeUntil(() => view.changeCurrentDiff(index, { inCenter: true }), isShown(index)))
  }

  const strip = find('.diff-control-bar')
  await userEvent.hover(strip)
  const longTasks: number[] = []
  const observer = new PerformanceObserver((list) => longTasks.push(...list.getEntries().map((task) => task.duration)))
  observer.observe({ type: 'longtask' })
  const pageBefore = view.pdfViewer2?.currentPageNumber ?? 0
  const frames = []
  for (let frame = 0; frame < SCROLLED_FRAMES; frame++) {
    const frameStart = performance.now()
    strip.scrollTop -= PIXELS_PER_FRAME
    await awaitAnimationFrame()
    frames.push(performance.now() - frameStart)
  }
  await pause(0)
  observer.disconnect()
  const scrolledPages = pageBefore - (view.pdfViewer2?.currentPageNumber ?? 0)
  expect(scrolledPages).toBeGreaterThan(40)

  console.log(
    [
      `${name}: from data to first marks ${firstMarks.toFixed(0)} ms, opening both documents included`,
      `key press to next difference: ${describeTimes(steps, 100)}`,
      `jump to a page not drawn yet: ${describeTimes(jumps, 100)}`,
      `frames while scrolling ${scrolledPages} pages: ${describeTimes(frames, 50)}`,
      `tasks over 50 ms meanwhile: ${longTasks.map(Math.round).join(', ') || 'none'}`,
    ].join('\n'),
  )
})
