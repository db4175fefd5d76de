import { makePdf } from '@tests/fixtures/makePdf'
import { VIEWER_FILES } from '@tests/fixtures/startEngineWorker'
import { expect, test, vi } from 'vitest'
import { getFontData } from './index'

test('draws the first page of a document that the page thread reads lazily from its address', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const file = await makePdf({ pages: [{ size: [20.9, 30], lines: ['A'] }] })
  // An object address serves ranges, but no HEAD.
  const { open } = XMLHttpRequest.prototype
  vi.spyOn(XMLHttpRequest.prototype, 'open').mockImplementation(function (this: XMLHttpRequest, _method, url) {
    open.call(this, 'GET', url, false)
  })

  const { pageImage = '', fontList } = await getFontData(
    {
      data: new Uint8Array(0),
      url: URL.createObjectURL(new Blob([file])),
      moduleOptions: { locateFile: () => `${VIEWER_FILES}assets/tormel.wasm` },
    },
    { createCanvas: () => document.createElement('canvas'), ImageData },
  )
  const { width, height } = await createImageBitmap(await (await fetch(pageImage)).blob())
  expect([width, height]).toEqual([60, 90])
  expect(fontList).toContain('Helvetica')
})
