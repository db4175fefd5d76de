import { numberedPages } from '@tests/fixtures/makePdf'
import { openViewer } from '@tests/fixtures/openViewer'
import { RenderEngine } from '@viewer/core/RenderEngine'
import type { PdfViewerApp } from '@viewer/index'
import { expect, onTestFinished, test, vi } from 'vitest'

/** The pictures that the browser is asked to print. */
async function print(app: PdfViewerApp): Promise<HTMLImageElement[]> {
  const dialog = vi.spyOn(window, 'print').mockReturnValue()
  onTestFinished(() => dialog.mockRestore())
  await app.triggerPrinting()
  await expect.poll(() => dialog).toHaveBeenCalled()
  return [...app.appConfig.printContainer.querySelectorAll('img')]
}

test('printed pages stay neither in the engine nor in the cache of the pages on screen', async () => {
  const app = await openViewer({ pages: numberedPages(6) })
  const cached = vi.spyOn(app.imageCache, 'set')
  expect(await print(app)).toHaveLength(6)
  const hadEngineObjects = await app.tormelTransport?.cleanup(5)
  expect(hadEngineObjects).toBe(false)
  expect(cached.mock.calls.filter(([key]) => key.startsWith('5_'))).toEqual([])
})

test.each(Object.values(RenderEngine))('the paper shows the layers that the screen shows: %s', async (renderEngine) => {
  const rects = [
    { box: [0, 0, 50, 50], color: [255, 0, 0], layer: 'Draft' },
    { box: [50, 0, 100, 50], color: [0, 0, 255], layer: 'Seal' },
  ] as const
  const layers = [
    { name: 'Draft', visible: true },
    { name: 'Seal', visible: false },
  ]
  const app = await openViewer({ pages: [{ size: [100, 100], rects }], layers }, { renderEngine })
  const checkboxes = () => app.appConfig.sidebar.layersView.querySelectorAll('input')
  await expect.poll(checkboxes).toHaveLength(2)
  for (const checkbox of checkboxes()) checkbox.click()
  if (app.tormelTransport) await expect.poll(() => app.layers).toMatchObject([{ visible: false }, { visible: true }])

  const [picture] = await print(app)
  const probe = new OffscreenCanvas(4, 4).getContext('2d')
  probe?.drawImage(picture, 0, 0, 4, 4)
  const colorAt = (x: number) => [...(probe?.getImageData(x, 0, 1, 1).data ?? [])].slice(0, 3)
  expect([colorAt(0), colorAt(3)]).toEqual([
    [255, 255, 255],
    [0, 0, 255],
  ])
})
