import { createHash } from 'node:crypto'
import { ERROR_CODES, type WholePageOptions } from './EngineBindings'
import type { EngineModule } from './EngineModule'
import type { PageLayout } from './layout/PageLayout'
import type { PictureLooks } from './layout/whole-page/PictureLook'

export interface DocumentLayout {
  pages: PageLayout[]
  /** Depth first. `page` counts from 0 and is -1 without a target; `level` counts from 0. */
  outline: { title: string; page: number; level: number }[]
  /** The pages only say that another program is needed for what the file holds. */
  isPlaceholder: boolean
}

export interface ReadOptions {
  password?: string
  /** Also reads text that is not drawn, such as the recognised text behind a scan. */
  keepInvisibleText?: boolean
  /** Takes what each picture looks like, by its hash. */
  looks?: PictureLooks
  onPage?: (done: number, total: number, page: PageLayout) => void
}

export class DocumentOpenError extends Error {
  /** `code` is one of `ERROR_CODES`. */
  constructor(readonly code: number) {
    super(code === ERROR_CODES.PASSWORD ? 'The document needs a password' : 'The document cannot be read as a PDF')
  }
}

const digest = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('base64')

/** All the text of a PDF, its fields' included, and its pictures. Throws `DocumentOpenError`. */
export function readDocumentLayout(
  module: EngineModule,
  bytes: Uint8Array,
  { password = '', keepInvisibleText = false, looks, onPage }: ReadOptions = {},
): DocumentLayout {
  const { FPDF } = module
  const ptr = module.malloc(bytes.length)
  module.HEAPU8.set(bytes, ptr)
  const doc = FPDF.openFromMemory(ptr, bytes.length, password)
  const options: WholePageOptions = {
    keepInvisibleText,
    digest,
    looks,
    knownPictures: new Map(),
    standIns: new Map(),
    namelessFonts: new Map(),
  }
  try {
    if (!doc) throw new DocumentOpenError(FPDF.getLastError())
    const total = FPDF.getPageCount(doc)
    // a hostile tree of pages may lead to the same few pages a million times
    if (total > bytes.length) throw new DocumentOpenError(ERROR_CODES.PAGE)
    const pages = Array.from({ length: total }, (_, index) => {
      const layout = FPDF.readWholePage(doc, index, options)
      if (!layout) throw new DocumentOpenError(ERROR_CODES.PAGE)
      onPage?.(index + 1, total, layout)
      return layout
    })
    return { pages, outline: readOutline(module, doc), isPlaceholder: FPDF.isPlaceholder(doc) }
  } finally {
    FPDF.releaseFonts(options.namelessFonts)
    FPDF.closeDocument(doc)
    module.free(ptr)
  }
}

function readOutline(module: EngineModule, doc: number): DocumentLayout['outline'] {
  const countCell = module.malloc(4)
  const records = module.FPDF.getBookmarks(doc, countCell)
  const outline = Array.from({ length: module.HEAP32[countCell / 4] }, (_, index) => {
    const [, , page, level, , , size, text] = module.HEAP32.subarray(records / 4 + index * 8)
    return { title: new TextDecoder().decode(module.HEAPU8.subarray(text, text + size)), page, level }
  })
  module.FPDF.freeBookmarks(records, outline.length)
  module.free(countCell)
  return outline
}
