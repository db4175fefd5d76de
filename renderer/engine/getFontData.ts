import { DocManager } from './DocManager'
import type { EngineDocument } from './EngineDocument'
import type { LoadDocumentOptions } from './LoadDocumentOptions'

const SCALE = 3

export interface CanvasFactory {
  createCanvas(): HTMLCanvasElement
  ImageData: typeof ImageData
}

/** A demonstration of the SDK: draws a document's first page and lists the fonts that the engine then knows. */
export async function getFontData(options: LoadDocumentOptions, canvasFactory?: CanvasFactory) {
  const document = await DocManager.loadDocument(options)
  if (!document) throw new Error('The engine module could not be fetched')
  try {
    console.log(`Load document state: ${document.lastError}`)
    console.log(`Pages: ${document.pagesCount}`)
    const pageImage = drawFirstPage(document, canvasFactory)
    return { pageImage, fontList: document.executeCommand({ name: 'getFontListText', args: [] }) }
  } finally {
    document.destroy()
  }
}

/** Gives a PNG data address when there is a page and a canvas to put it on. */
function drawFirstPage(document: EngineDocument, canvasFactory?: CanvasFactory): string | undefined {
  if (document.pagesCount <= 0) {
    console.log('Cannot render PDF pages: PDF is empty')
    return undefined
  }
  const [width, height] = document.executeCommand({ name: 'getPageSize', args: [0, SCALE] })
  const pixels = document.executeCommand({ name: 'getPageImageData', args: [{ page: 0, width, height, rotation: 0 }] })
  if (!canvasFactory) return undefined
  const canvas = Object.assign(canvasFactory.createCanvas(), { width, height })
  canvas.getContext('2d')?.putImageData(new canvasFactory.ImageData(pixels, width, height), 0, 0)
  return canvas.toDataURL('image/png')
}
