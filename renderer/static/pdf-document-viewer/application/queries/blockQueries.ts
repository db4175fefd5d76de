import { readBlocks } from '@viewer/core/pageAccess'
import {
  type ElementBlockInfo,
  getMergedTableIndexes,
  getViewportInfo,
  isPointInRect,
  isRectInElement,
  isSinglePoint,
  isTableCell,
  type Point,
  type Rect,
  type TableCellBlock,
} from '@viewer/core/viewerUtils'
import type { PdfViewerApp } from '../PdfViewerApp'

/** Pieces of a paragraph, each list in reading order. */
interface ParagraphPieces {
  beforeBlocks: ElementBlockInfo[]
  afterBlocks: ElementBlockInfo[]
}

export interface MergedParagraph {
  /** The piece under the point. */
  current?: ElementBlockInfo
  /** The other pieces on its page. */
  acrossColumn: ParagraphPieces
  acrossPage: ParagraphPieces
}

/** A rect without area stands for a point. */
export async function getElementByRect(app: PdfViewerApp, pageNumber: number, rect: Readonly<Rect>) {
  const [x, y] = rect
  const isPoint = isSinglePoint(rect)
  const blocks = await readBlocks(app, pageNumber - 1)
  return blocks.find((block) => (isPoint ? isPointInRect(block.outline, [x, y]) : isRectInElement(rect, block)))
}

/** The cells of the clicked table: one list for each page that it runs over. */
export async function getTableCellsByClickedCell(app: PdfViewerApp, clicked: TableCellBlock) {
  const { index, page } = clicked.table
  const readPart = async (pageIndex: number, partIndex: number) =>
    (await readBlocks(app, pageIndex)).filter(isTableCell).filter(({ table }) => table.index === partIndex)

  const clickedPage = clicked.page ?? page
  const { table } = (await readPart(clickedPage, index)).at(0) ?? clicked
  const merged = await getMergedTableIndexes(table, (pageIndex) => readBlocks(app, pageIndex))
  // The clicked part is missing from the answer while the page of the table's first part has no blocks yet.
  const partIndexes = [...new Set([...merged, index])].sort((a, b) => a - b)
  const firstPage = clickedPage - partIndexes.indexOf(index)
  const parts = await Promise.all(partIndexes.map((partIndex, offset) => readPart(firstPage + offset, partIndex)))
  return parts.filter((cells) => cells.length > 0)
}

/** The point is in CSS pixels of the unrotated page or, with `isPdfCoord`, in its points. */
export async function getParagraphMerged(
  app: PdfViewerApp,
  pageNumber: number,
  [x, y]: Readonly<Point>,
  isPdfCoord: boolean,
): Promise<MergedParagraph> {
  const merged: MergedParagraph = {
    acrossColumn: { beforeBlocks: [], afterBlocks: [] },
    acrossPage: { beforeBlocks: [], afterBlocks: [] },
  }
  const pageIndex = pageNumber - 1
  const view = app.pages[pageIndex]
  if (!view) return merged
  const scale = isPdfCoord ? 1 : getViewportInfo(view).scale
  const paragraphs = await readParagraphs(app, pageIndex)
  const current = paragraphs.find(({ outline }) => isPointInRect(outline, [x / scale, y / scale]))
  merged.current = current

  const pieces = current?.page_merged_paragraph?.paragraph_indices ?? []
  const position = pieces.indexOf(current?.index ?? -1)
  if (position < 0) return merged
  const sides = [
    { side: 'beforeBlocks', indexes: pieces.slice(0, position), step: -1 },
    { side: 'afterBlocks', indexes: pieces.slice(position + 1), step: 1 },
  ] as const
  for (const { side, indexes, step } of sides) {
    for (const index of indexes) {
      const onPage = paragraphs.find((paragraph) => paragraph.index === index)
      const piece = onPage ?? (await seekParagraph(app, index, pageIndex + step, step))
      if (piece) merged[onPage ? 'acrossColumn' : 'acrossPage'][side].push(piece)
    }
  }
  return merged
}

async function readParagraphs(app: PdfViewerApp, pageIndex: number) {
  return (await readBlocks(app, pageIndex)).filter(({ type }) => type.startsWith('PARAGRAPH'))
}

async function seekParagraph(app: PdfViewerApp, index: number, firstPageIndex: number, step: 1 | -1) {
  for (let pageIndex = firstPageIndex; app.pages[pageIndex]; pageIndex += step) {
    const found = (await readParagraphs(app, pageIndex)).find((paragraph) => paragraph.index === index)
    if (found) return found
  }
}
