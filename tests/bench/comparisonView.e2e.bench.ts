import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { BuildSettings } from '@/base/env'
import type { DiffRecord, Rect } from '@/session/protocol/DiffRecord'
import { makePdf } from '../fixtures/makePdf'
import { openBrowser, startWebService } from '../harness/openBrowser'
import { resultPage } from '../harness/resultSteps'
import { describeTimes } from './describeTimes'
import { LONG_TASK_MS, longestOf, traceTasks, workOf } from './traceTasks'

const PAGES = 300
const DIFFERENCES = 5000
/** So many of the differences are shown as pictures. */
const PICTURED = 1000
const LINES = 38
/** The right document's text stands this many lines further down, so the two never turn a page together. */
const SHIFT = 11
const STEPS = 150
const STEP_LIMIT_MS = 100
/** What a reader takes at the least before the next key press. */
const READING_TIME_MS = 40
const SCROLLED_FRAMES = 300
const PIXELS_PER_FRAME = 120

const lineText = (line: number) => `${line}. The supplier shall deliver the goods to the place named in the order.`

function documentOf(shift: number) {
  const linesOf = (page: number) => Array.from({ length: LINES }, (_, row) => lineText(page * LINES + row - shift))
  return makePdf({ pages: Array.from({ length: PAGES }, (_, page) => ({ lines: linesOf(page) })) })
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

/** The result page of the two documents, with the differences above in place of those that the service finds. */
async function openLargeResult(isShowAllDiffs: boolean, settings?: BuildSettings, everyNth = 1) {
  const service = await startWebService()
  const { id } = await service.api.compare({ left: await documentOf(0), right: await documentOf(SHIFT) })
  const browser = await openBrowser(service, { signedIn: true, settings })
  const data = Array.from({ length: DIFFERENCES / everyNth }, (_, index) => recordOf(index * everyNth))
  await browser.page.route(`**/compares/${id}/data*`, (route) => route.fulfill({ json: { status: 'ok', data } }))
  await browser.page.goto(`#/diffResult/${id}?isShowAllDiffs=${isShowAllDiffs}`)
  return browser
}

/** Asks for a difference; gives the milliseconds until the frame that shows its marks and lines has been painted. */
function timeSelection(page: Page, index: number, by: 'key' | 'number' | 'arrival'): Promise<number> {
  return page.evaluate(
    async ({ index, by }) => {
      const count = (selector: string) => document.querySelectorAll(selector).length
      const field = document.querySelector<HTMLInputElement>('.diff-control-nav input')
      let startedAt = performance.now()
      if (by === 'key') document.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown' }))
      if (by === 'number' && field) {
        field.value = String(index + 1)
        field.dispatchEvent(new Event('input'))
        field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }))
      }
      do await new Promise(requestAnimationFrame)
      while (!count(`.active[data-index="${index}"]`) || count('.diff-box.active') < 2 || count('polyline') < 2)
      await new Promise((resolve) => setTimeout(resolve))
      if (by === 'arrival') {
        const requests = performance.getEntriesByType('resource')
        const data = requests.find(({ name }) => /\/data\b/.test(name))
        startedAt = data ? data.startTime + data.duration : Number.NaN
      }
      return performance.now() - startedAt
    },
    { index, by },
  )
}

async function traceScrolling(page: Page, selector: string, direction: number) {
  const leftPage = async () => Number((await resultPage(page).pageNumbers())[0])
  await page.hover(selector)
  // looked up beforehand, or the test's own search of the page would be measured
  const scroller = await page.waitForSelector(selector)
  const pageBefore = await leftPage()
  const tasks = await traceTasks(page, () =>
    scroller.evaluate(
      async (element, { frames, pixels }) => {
        for (let frame = 0; frame < frames; frame++) {
          element.scrollTop += pixels
          await new Promise(requestAnimationFrame)
        }
      },
      { frames: SCROLLED_FRAMES, pixels: direction * PIXELS_PER_FRAME },
    ),
  )
  expect(direction * ((await leftPage()) - pageBefore)).toBeGreaterThan(40)
  return tasks
}

test.each([
  { name: 'the current one marked', isShowAllDiffs: false },
  { name: 'all marked', isShowAllDiffs: true },
])(`${DIFFERENCES} differences on ${PAGES} pages, $name`, async ({ name, isShowAllDiffs }) => {
  const { page, problems } = await openLargeResult(isShowAllDiffs)
  const report = [`${name}: from data to first marks ${(await timeSelection(page, 0, 'arrival')).toFixed(0)} ms`]

  const steps: number[] = []
  const stepTasks = await traceTasks(page, async () => {
    for (let index = 1; index <= STEPS; index++) {
      await page.waitForTimeout(READING_TIME_MS)
      steps.push(await timeSelection(page, index, 'key'))
    }
  })
  const step = describeTimes(steps)
  report.push(
    `key press to next difference: ${step.text} on the clock, ${(step.median / STEP_LIMIT_MS).toFixed(2)} of the limit; ` +
      `${(workOf(stepTasks) / STEPS).toFixed(0)} ms of work a step, longest task ${longestOf(stepTasks).toFixed(0)} ms`,
  )

  const jumps: number[] = []
  for (let index = 400; index < DIFFERENCES; index += 400) {
    await page.waitForTimeout(5 * READING_TIME_MS)
    jumps.push(await timeSelection(page, index, 'number'))
  }
  report.push(`jump to a page not drawn yet: ${describeTimes(jumps).text} on the clock`)

  // A stall of the machine lands in one pass; a task that is long by itself comes in all of them.
  const longestTasks = []
  for (const [leader, selector] of [
    ['strip', '.diff-control-bar'],
    ['left document', '.left-container [data-id="viewerContainer"]'],
  ]) {
    const passes = []
    for (const direction of [-1, 1, -1]) passes.push(await traceScrolling(page, selector, direction))
    const longest = passes.map((tasks) => longestOf(tasks))
    longestTasks.push(Math.min(...longest))
    report.push(
      `scrolling the ${leader}: longest task of each pass ${longest.map(Math.round).join(', ')} ms of work, ` +
        `at best ${(Math.min(...longest) / LONG_TASK_MS).toFixed(2)} of a long task; ` +
        `${(workOf(passes.flat()) / passes.length / SCROLLED_FRAMES).toFixed(1)} ms of work a frame`,
    )
  }

  console.log(report.join('\n'))
  expect(problems).toEqual([])
  expect(step.median).toBeLessThan(STEP_LIMIT_MS)
  expect(Math.max(...longestTasks)).toBeLessThan(LONG_TASK_MS)
})

test(`building the pictures of ${PICTURED} differences on ${PAGES} pages`, async () => {
  const { page, problems } = await openLargeResult(true, { APP_DIST: 'ZOLTRA' }, DIFFERENCES / PICTURED)
  const address = page.url()
  const longest: number[] = []
  // In three passes, as the scrolling is.
  while (longest.length < 3) {
    await page.goto('about:blank')
    await page.goto(address)
    await timeSelection(page, 0, 'arrival')
    const modeSwitch = await page.waitForSelector('.display-switch >> nth=-1')
    const tasks = await traceTasks(page, () =>
      modeSwitch.evaluate(async (element) => {
        element.dispatchEvent(new MouseEvent('click'))
        const strips = document.getElementsByClassName('diff-control-bar')
        do await new Promise((resolve) => setTimeout(resolve, 200))
        while (!strips[1]?.querySelector('.diff-control-item.active'))
      }),
    )
    expect(await page.locator('.right-container .diff-container').count()).toBe(PICTURED)
    longest.push(longestOf(tasks))
  }
  console.log(
    `only differences: longest task of each pass ${longest.map(Math.round).join(', ')} ms of work, ` +
      `at best ${(Math.min(...longest) / LONG_TASK_MS).toFixed(2)} of a long task`,
  )
  expect(problems).toEqual([])
  expect(Math.min(...longest)).toBeLessThan(LONG_TASK_MS)
})
