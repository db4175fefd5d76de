import { addViewer, openViewer } from '@tests/fixtures/openViewer'
import { expect, test } from 'vitest'

test('a program zooms, turns and leafs through a viewer as its toolbar does', async () => {
  const { toolbarControl: control, pdfViewer } = await openViewer({ pages: ['one', 'two', 'three'] })

  control.setViewerScale('1.5')
  control.setViewerScale()
  control.rotate()
  control.rotate(-1)
  control.rotate(0)
  control.goPageByNumber(3)
  control.goPreviousPage()
  expect(pdfViewer).toMatchObject({ currentScale: 1.5, pagesRotation: 270, currentPageNumber: 2 })
})

test('the scale presets are known right after the viewer is made', () => {
  const presets = addViewer().toolbarControl.getScalePresetValues()
  expect([presets.length, presets[4].value, presets[5]]).toEqual([13, 'custom', { value: '0.5', label: '50%' }])
})
