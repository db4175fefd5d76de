import { addViewerBeside } from '@tests/fixtures/viewersSideBySide'
import { GlobalWorkerOptions, getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import libraryStyles from 'pdfjs-dist/legacy/web/pdf_viewer.css?inline'
import { EventBus, PDFViewer } from 'pdfjs-dist/legacy/web/pdf_viewer.mjs'

const FILES = '/static/pdf-document-viewer/'

export type ViewerKind = 'ours' | 'bare'

/** Each shows the document at 100 % in half a window, and gives its scrolling element once a page is drawn. */
const SHOW: Record<ViewerKind, (url: string) => Promise<HTMLElement>> = {
  async ours(url) {
    const viewer = addViewerBeside('viewer', { defaultUrl: url, defaultZoomValue: '100', viewOnLoad: 1 })
    await viewer.nextPageDrawn()
    return viewer.appConfig.mainContainer
  },

  async bare(url) {
    document.head.append(Object.assign(document.createElement('style'), { textContent: libraryStyles }))
    const container = Object.assign(document.createElement('div'), { innerHTML: '<div class="pdfViewer"></div>' })
    container.style.cssText = 'position: absolute; inset: 0 50% 0 0; overflow: auto'
    document.body.append(container)
    const eventBus = new EventBus()
    const viewer = new PDFViewer({ container, eventBus })
    eventBus.on('pagesinit', () => Object.assign(viewer, { currentScale: 1 }))
    GlobalWorkerOptions.workerSrc = `${FILES}worker/pdf.worker.js`
    const parameters = { url, standardFontDataUrl: `${FILES}assets/standard_fonts/` }
    viewer.setDocument(await getDocument({ ...parameters, disableStream: true, disableAutoFetch: true }).promise)
    await new Promise((resolve) => eventBus.on('pagerendered', resolve))
    return container
  },
}

const nextFrame = () => new Promise(requestAnimationFrame)

export async function showDocument(kind: ViewerKind, url: string) {
  const start = performance.now()
  const container = await SHOW[kind](url)
  // a canvas only records what is drawn until somebody needs its pixels
  container.querySelector('canvas')?.getContext('2d')?.getImageData(0, 0, 1, 1)
  return {
    milliseconds: performance.now() - start,
    /** From top to bottom, a third of a window in every frame. Resolves when the last page is drawn. */
    async scrollThrough() {
      while (container.scrollTop + container.clientHeight < container.scrollHeight - 1) {
        container.scrollTop += container.clientHeight / 3
        await nextFrame()
      }
      while (!container.querySelector('.page:last-child:not(.loadingIcon) canvas')) await nextFrame()
    },
  }
}
