import { makePdf } from '@tests/fixtures/makePdf'
import { addViewer } from '@tests/fixtures/viewersSideBySide'
import { expect, onTestFinished, test } from 'vitest'

test('a program zooms, turns and leafs through a viewer as its toolbar does', async () => {
  const viewer = addViewer('viewer', { defaultUrl: '', disablePreferences: true })
  onTestFinished(() => viewer.destroy())
  const control = viewer.toolbarControl
  await viewer.initializedPromise
  const shown = new Promise((resolve) => viewer.eventBus.on('documentinit', resolve, { once: true }))
  await viewer.open(await makePdf({ pages: ['one', 'two', 'three'] }))
  await shown

  control.setViewerScale('1.5')
  control.setViewerScale()
  control.rotate()
  control.rotate(-1)
  control.rotate(0)
  control.goPageByNumber(3)
  control.goPreviousPage()
  expect(viewer.pdfViewer).toMatchObject({ currentScale: 1.5, pagesRotation: 270, currentPageNumber: 2 })

  const presets = control.getScalePresetValues()
  expect([presets.length, presets[4].value, presets[5]]).toEqual([13, 'custom', { value: '0.5', label: '50%' }])
  await viewer.nextPageDrawn()
})
