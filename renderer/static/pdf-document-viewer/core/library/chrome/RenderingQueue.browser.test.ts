/*
 * Makes page 6 fail to load or to draw, then checks that it is drawn once the reader has left and
 * come back.
 */
import { numberedPages } from '@tests/fixtures/makePdf'
import { openViewer, showPage } from '@tests/fixtures/openViewer'
import type { PdfViewerApp } from '@viewer/index'
import { expect, onTestFinished, test, vi } from 'vitest'

const outage = new Error('The server is gone')

test.each([
  {
    step: 'loaded',
    // Returns the spy so that the test can lift the fault later.
    fail: ({ pdfDocument }: PdfViewerApp) => pdfDocument && vi.spyOn(pdfDocument, 'getPage').mockRejectedValue(outage),
  },
  {
    step: 'drawn',
    fail: ({ tormelTransport }: PdfViewerApp) =>
      tormelTransport && vi.spyOn(tormelTransport, 'getImageData').mockRejectedValue(outage),
  },
])('a page that could not be $step is tried again when the reader comes back to it', async ({ fail }) => {
  const logged = vi.spyOn(console, 'error').mockReturnValue()
  onTestFinished(() => logged.mockRestore())
  const app = await openViewer({ pages: numberedPages(8) })
  const fault = fail(app)
  app.page = 6
  await expect.poll(() => app.getMountedPages()).toContain(app.pages[5])
  fault?.mockRestore()

  const drawn: number[] = []
  // Listening starts after the fault is lifted, and events with an error are left out, so only a
  // successful retry counts.
  app.addEventListener('pagerendered', ({ pageNumber, error }) => !error && drawn.push(pageNumber))
  // The queue resets failed pages only when the range of visible pages changes, hence the detour.
  await showPage(app, 1)
  app.page = 6
  await expect.poll(() => drawn).toContain(6)
})
