import { recordOf } from '@tests/fixtures/annotationRecords'
import { numberedPages } from '@tests/fixtures/makePdf'
import { openViewer, showPage } from '@tests/fixtures/openViewer'
import { AnnotationType } from '@viewer/core/viewerUtils'
import { expect, test, vi } from 'vitest'
import { median } from './median'

const MARKS = 500
const PAGES = 12
/** The first pages also pay for loading fonts and compiling code. */
const WARM_UP_PAGES = 3
/** About the width of a page in a maximised window. */
const ZOOM = 1.5

test.each([
  { name: 'difference marks', fields: { customType: 'diff-box', identification: true } },
  { name: 'frames with control bars', fields: {} },
])(`a page with ${MARKS} $name against its image`, async ({ name, fields }) => {
  const app = await openViewer({ pages: numberedPages(PAGES * 3, 40) })
  app.registerAnnotation(AnnotationType.Square, {
    customType: 'diff-box',
    isResizeEnable: false,
    events: ['mouseenter'],
  })
  const imageStarts = new Map<number, number>()
  const imageTimes = new Map<number, number>()
  app.eventBus.on('pagerender', ({ pageNumber }) => imageStarts.set(pageNumber, performance.now()))
  app.eventBus.on('pagerendered', ({ pageNumber }) =>
    imageTimes.set(pageNumber, performance.now() - (imageStarts.get(pageNumber) ?? 0)),
  )

  const rounds = []
  for (let round = 0; round < PAGES; round++) {
    const pageNumber = round * 3 + 1
    const layer = await showPage(app, pageNumber, { zoom: ZOOM })
    // The next page is drawn ahead of time, which must not be counted as ours.
    await vi.waitUntil(() => imageTimes.has(pageNumber + 1))
    for (let index = 0; index < MARKS; index++) {
      const [x, y] = [40 + (index % 10) * 52, 40 + Math.floor(index / 10) * 15]
      app.annotationManager.setData(recordOf('Square', [x, y, x + 45, y + 12], { ...fields, pageNumber }), false, false)
    }
    const measurements = vi.spyOn(layer.pageView.div, 'clientWidth', 'get')
    const timeRender = async () => {
      const start = performance.now()
      await layer.render(layer.pageInfo)
      // Style and layout are part of the price.
      layer.div.getBoundingClientRect()
      return performance.now() - start
    }
    rounds.push({ first: await timeRender(), again: await timeRender(), image: imageTimes.get(pageNumber) ?? 0 })
    expect(layer.div.querySelectorAll('.widget')).toHaveLength(MARKS)
    expect(measurements.mock.calls.length).toBeLessThanOrEqual(2)
    app.annotationManager.removeAll()
  }

  const counted = rounds.slice(WARM_UP_PAGES)
  const [first, again, image] = (['first', 'again', 'image'] as const).map((key) =>
    median(counted.map((times) => times[key])),
  )
  const times = `layer ${first.toFixed(1)} ms (again: ${again.toFixed(1)} ms), page image ${image.toFixed(1)} ms`
  console.log(`${MARKS} ${name}: ${times}, ratio ${(first / image).toFixed(2)} (at most 3)`)
})
