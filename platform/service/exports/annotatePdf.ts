import { PDFDocument, PDFHexString } from 'pdf-lib'
import type { Rect } from '@/session/protocol/DiffRecord'
import { Refusal } from '../documents/Refusal'
import { turnBox } from '../documents/turnPages'

export interface PdfMark {
  /** Counted from 0. */
  page: number
  /** In points of the page as shown (its own /Rotate applied), origin top left. */
  rects: Rect[]
  title: string
  text: string
}

/** A place of insertion has no width or no height; this many points make it visible. */
const LEAST_SIZE = 2
const PRINTABLE = 4

/** The document with a highlight and its note for each mark. */
export async function annotatePdf(bytes: Uint8Array, marks: readonly PdfMark[]): Promise<Buffer> {
  const document = await PDFDocument.load(bytes, { updateMetadata: false, ignoreEncryption: true })
  if (document.isEncrypted) throw new Refusal('本地服务不能在加密的文档中写入批注')
  const pages = document.getPages()
  for (const { page, rects, title, text } of marks) {
    if (page >= pages.length) continue
    // what a crop box has beyond the media box is not shown
    const [media, crop] = [pages[page].getMediaBox(), pages[page].getCropBox()]
    const [x, y] = [Math.max(media.x, crop.x), Math.max(media.y, crop.y)]
    const width = Math.min(media.x + media.width, crop.x + crop.width) - x
    const height = Math.min(media.y + media.height, crop.y + crop.height) - y
    const turns = Math.round(pages[page].getRotation().angle / 90) & 3
    const [shownWidth, shownHeight] = turns % 2 ? [height, width] : [width, height]
    const unrotated = rects.map((rect) => turnBox(rect, 4 - turns, shownWidth, shownHeight))
    const quads = unrotated.map(([x0, y0, x1, y1]) => ({
      left: x + x0,
      right: x + Math.max(x1, x0 + LEAST_SIZE),
      top: y + height - y0,
      bottom: y + height - Math.max(y1, y0 + LEAST_SIZE),
    }))
    const all = (edge: keyof (typeof quads)[number]) => quads.map((quad) => quad[edge])
    const annotation = document.context.obj({
      Type: 'Annot',
      Subtype: 'Highlight',
      F: PRINTABLE,
      C: [1, 0.85, 0.3],
      T: PDFHexString.fromText(title),
      Contents: PDFHexString.fromText(text),
      Rect: [Math.min(...all('left')), Math.min(...all('bottom')), Math.max(...all('right')), Math.max(...all('top'))],
      QuadPoints: quads.flatMap(({ left, right, top, bottom }) => [left, top, right, top, left, bottom, right, bottom]),
    })
    pages[page].node.addAnnot(document.context.register(annotation))
  }
  return Buffer.from(await document.save())
}
