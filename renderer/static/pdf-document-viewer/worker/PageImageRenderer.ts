import { withPageImage } from '@engine/commands/document/getPageImageData'
import { setDocAnnotations } from '@engine/commands/document/setDocAnnotations'
import type { EngineDocument } from '@engine/EngineDocument'
import { DocumentServerClient, type ServerPageInfo } from './DocumentServerClient'
import type { OpenDocumentChannelData, PageImageRequest } from './EngineWorkerMessage'

/** Makes page images: the engine's drawing, or the server's image of a scanned page that it has straightened. */
export class PageImageRenderer {
  readonly #server?: DocumentServerClient
  readonly #pageInfo: Promise<ServerPageInfo>

  constructor({ enableAutoRotateScannedPage, apiDocId, apiPrefix }: OpenDocumentChannelData['appOptions']) {
    if (enableAutoRotateScannedPage && apiDocId) this.#server = new DocumentServerClient(apiDocId, apiPrefix)
    this.#pageInfo = this.#loadPageInfo()
  }

  async render(document: EngineDocument, request: PageImageRequest): Promise<ImageBitmap> {
    const drawn = await drawBitmap(document, request)
    // the server's image would lack them
    if (request.annotations) return drawn
    const straightened = await this.#loadServerImage(request)
    if (!straightened) return drawn
    drawn.close()
    return straightened
  }

  async #loadPageInfo(): Promise<ServerPageInfo> {
    // Without the list the engine draws every page.
    const answer = await this.#server?.getPageInfo().catch(() => undefined)
    return answer?.data ?? []
  }

  async #loadServerImage({ index, width, devicePixelRatio }: PageImageRequest): Promise<ImageBitmap | undefined> {
    const server = this.#server
    if (!server || !(await this.#pageInfo)[index]?.rotate) return undefined
    try {
      const response = await server.fetch(server.pageImageURL({ page: index, width: width * devicePixelRatio }))
      return await createImageBitmap(await response.blob())
    } catch (error) {
      console.error(error)
      return undefined
    }
  }
}

/**
 * Copying a page's pixels costs more than drawing them, so the bitmap is made straight from the engine's
 * memory. `createImageBitmap` has taken them when it returns, and the page is opaque: nothing to convert.
 */
function drawBitmap(document: EngineDocument, request: PageImageRequest): Promise<ImageBitmap> {
  const width = Math.trunc(request.width)
  const height = Math.trunc(request.height)
  const toBitmap = (pixels: Uint8ClampedArray<ArrayBuffer>) =>
    createImageBitmap(new ImageData(pixels, width, height), { premultiplyAlpha: 'none', colorSpaceConversion: 'none' })
  const { index, annotations } = request
  const draw = withPageImage({ ...request, page: index, width, height, forPaper: Boolean(annotations) }, toBitmap)
  if (!annotations) return document.executeCommand({ getCommand: () => draw })
  return document.executeOnCopy((context) => {
    // Opened here it is parsed once, for both steps.
    context.utils.getPagePtr(index)
    if (!setDocAnnotations(annotations)(context)) throw new Error('The annotations could not be drawn')
    return draw(context)
  })
}
