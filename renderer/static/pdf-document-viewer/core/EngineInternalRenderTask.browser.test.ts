import { expect, onTestFinished, test, vi } from 'vitest'
import type { PageImageRequest } from '../worker/EngineWorkerMessage'
import { awaitFreeFrame } from './awaitFreeFrame'
import { EngineInternalRenderTask, type RenderingApp } from './EngineInternalRenderTask'
import { GlobalAppOptions } from './GlobalAppOptions'
import { RenderingCancelledException } from './library/pdfLibrary'
import { PageImageCache } from './PageImageCache'
import { type Capability, createCapability } from './viewerUtils'
import { waitAtMost } from './waitAtMost'

const createCanvas = () => Object.assign(document.createElement('canvas'), { width: 4, height: 4 })
const isRed = (canvas: HTMLCanvasElement) => canvas.getContext('2d')?.getImageData(3, 3, 1, 1).data[0] === 255

/** A viewer whose engine answers when the test says so. */
function createViewer() {
  const app = {
    AppOptions: new GlobalAppOptions(),
    imageCache: new PageImageCache(),
    renderStack: [],
    rendering: false,
    layers: null as RenderingApp['layers'],
    destroyed: false,
    readAnnotationsForPaper: async () => undefined,
  }
  const asked: number[] = []
  const waiting: Capability<ImageBitmap>[] = []
  const getImageData = ({ index }: PageImageRequest) => {
    const image = createCapability<ImageBitmap>()
    asked.push(index)
    waiting.push(image)
    return image.promise
  }
  const render = (pageIndex: number, { canvas = createCanvas(), rotation = 0, forPaper = false } = {}) => {
    const target = { canvas, pageIndex, rotation, forPaper }
    const drawing = new EngineInternalRenderTask(app, { getImageData, closed: false }, target)
    drawing.initializeGraphics()
    return Object.assign(drawing.task, { canvas })
  }
  const answer = async (error?: Error) => {
    const image = await createImageBitmap(new ImageData(Uint8ClampedArray.of(255, 0, 0, 255), 1))
    expect(waiting).toHaveLength(1)
    waiting.pop()?.resolve(error ? Promise.reject(error) : image)
    await new Promise((resolve) => setTimeout(resolve))
    await awaitFreeFrame()
  }
  return { app, asked, render, answer }
}

test('one image at a time, the newest request first, cancelled ones skipped', async () => {
  const { asked, render, answer } = createViewer()
  const tasks = [0, 1, 2, 3].map((page) => render(page))
  tasks[2].onError = vi.fn()
  tasks[2].cancel()
  expect(tasks[2].onError).toHaveBeenCalledWith(expect.any(RenderingCancelledException))
  for (let count = 0; count < 3; count++) await answer()
  expect(asked).toEqual([0, 3, 1])
  expect(tasks.map(({ canvas }) => isRed(canvas))).toEqual([true, true, false, true])
  await expect(tasks[2].promise).rejects.toMatchObject({ message: 'Rendering cancelled, page 3' })
})

test('two viewers whose images come together draw them in different frames', async () => {
  const viewers = [createViewer(), createViewer()]
  const tasks = viewers.map(({ render }) => render(0))
  const answers = viewers.map(({ answer }) => answer())
  await Promise.race(tasks.map(({ promise }) => promise))
  // a busy machine may take longer for a frame than an image waits
  await waitAtMost(50, new Promise(requestAnimationFrame))
  expect(tasks.filter(({ canvas }) => isRed(canvas))).toHaveLength(1)
  await Promise.all(answers)
  expect(tasks.filter(({ canvas }) => isRed(canvas))).toHaveLength(2)
})

test('an image whose task was cancelled under way is not drawn, but serves the next task like it', async () => {
  const { asked, render, answer } = createViewer()
  const cancelled = render(0)
  cancelled.cancel()
  await answer()
  await expect(cancelled.promise).rejects.toBeInstanceOf(RenderingCancelledException)
  expect(isRed(cancelled.canvas)).toBe(false)

  await render(0, { canvas: cancelled.canvas }).promise
  expect([isRed(cancelled.canvas), asked]).toEqual([true, [0]])
  render(0, { rotation: 180 })
  expect(asked).toEqual([0, 0])
})

test('a canvas in use is refused, and stays in use after the refusal', async () => {
  const { render } = createViewer()
  const { canvas } = render(0)
  await expect(render(1, { canvas }).promise).rejects.toThrow('Cannot use the same canvas')
  await expect(render(2, { canvas }).promise).rejects.toThrow('Cannot use the same canvas')
})

test('a failed image rejects its task, frees its canvas and lets the queue go on', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  onTestFinished(() => logged.mockRestore())
  const { render, answer } = createViewer()
  const [failing, next] = [render(0), render(1)]
  await answer(new Error('page is not found at index 0'))
  await expect(failing.promise).rejects.toThrow('page is not found')
  await answer()
  await Promise.all([next.promise, render(1, { canvas: failing.canvas }).promise])
  expect(logged).toHaveBeenCalledOnce()
})

test('an image of layers that were changed meanwhile is not cached', async () => {
  const { app, asked, render, answer } = createViewer()
  render(0)
  app.layers = [{ id: 1, name: 'Stamp', visible: false }]
  await answer()
  render(0)
  expect(asked).toEqual([0, 0])
})

test('the image of a page on the screen is not taken for paper, nor the other way round', async () => {
  const { asked, render, answer } = createViewer()
  for (const forPaper of [true, false, true]) {
    const { promise } = render(0, { forPaper })
    await Promise.resolve()
    await answer()
    await promise
  }
  expect(asked).toEqual([0, 0, 0])
})

test("removing a page from the cache closes that page's images and no others", async () => {
  const cache = new PageImageCache()
  const images = await Promise.all([0, 1, 2].map(() => createImageBitmap(new ImageData(1, 1))))
  for (const [index, key] of ['1_4_4_0', '1_8_8_90', '11_4_4_0'].entries()) cache.set(key, images[index])
  cache.removePageCache(2)
  expect(images.map(({ width }) => width)).toEqual([0, 0, 1])
  expect([cache.get('1_4_4_0'), cache.get('11_4_4_0')]).toEqual([undefined, images[2]])
})
