import type { AnnotationWidget } from '@viewer/annotations/AnnotationWidget'
import { readBlocks } from '@viewer/core/pageAccess'
import {
  addRowOutlines,
  type ElementBlockInfo,
  getTableRowsText,
  isRectInElement,
  isTableCell,
  mergeCrossPageElements,
  type Rect,
  type SelectedElement,
  type TableCellBlock,
} from '@viewer/core/viewerUtils'
import type { PdfViewerApp } from '../PdfViewerApp'

/** What a selection covers of one element. A table is one element, of which `block` is the first cell hit. */
interface Hit {
  block: ElementBlockInfo
  lines: { rect: Rect; text: string }[]
  cells: Set<TableCellBlock>
}

/** The elements that the current text selection covers, those that continue over pages joined into one. */
export async function getElementBySelection(app: PdfViewerApp, useTableCellsText: boolean) {
  const widgets = app.UIManager.sortedTextWidgets
  const [elements, blocks] = await Promise.all([
    Promise.all(widgets.map((widget) => getElementByWidget(app, widget, useTableCellsText))),
    Promise.all(widgets.map(({ pageNumber }) => readBlocks(app, pageNumber - 1))),
  ])
  return mergeCrossPageElements(elements.flat(), blocks.flat())
}

/** With `useTableCellsText` false, texts are read from the page instead of from the blocks and the selection. */
export async function getElementByWidget(
  app: PdfViewerApp,
  widget: AnnotationWidget,
  useTableCellsText: boolean,
): Promise<SelectedElement[]> {
  const { pageNumber, rects = [], text } = widget.toData()
  const [lineTexts, stored] = await Promise.all([widget.getOutlinesText(), readBlocks(app, pageNumber - 1)])
  if (!stored.length) return [{ text, type: 'SELECTION' }]
  const blocks = addRowOutlines(stored)

  const describe = async ({ block, lines, cells }: Hit): Promise<SelectedElement> => {
    if (isTableCell(block)) {
      const { index, table } = block
      const partCells = blocks.filter(isTableCell).filter((cell) => cell.index === index)
      const cellTexts = useTableCellsText ? {} : await readCellTexts(app, pageNumber, partCells)
      return { index, table, rows: getTableRowsText([...cells], table, cellTexts, useTableCellsText) }
    }
    if (useTableCellsText) return { ...block, selectedText: lines.map((line) => line.text).join('\n') }
    const lineRects = lines.map(({ rect }) => rect)
    return { ...block, selectedText: await app.getRangeTextByRects(lineRects, pageNumber) }
  }
  return Promise.all(findHits(blocks, rects, lineTexts).map(describe))
}

function findHits(blocks: readonly ElementBlockInfo[], rects: readonly Rect[], lineTexts: readonly string[]): Hit[] {
  const hits = new Map<unknown, Hit>()
  rects.forEach((rect, line) => {
    const holders = blocks.filter((block) => isRectInElement(rect, block))
    const [block] = holders
    if (!block) return
    const key = block.index ?? block
    const hit = hits.get(key) ?? { block, lines: [], cells: new Set() }
    hits.set(key, hit)
    hit.lines.push({ rect, text: lineTexts[line] })
    for (const cell of holders.filter(isTableCell)) hit.cells.add(cell)
  })
  return [...hits.values()]
}

async function readCellTexts(app: PdfViewerApp, pageNumber: number, cells: readonly TableCellBlock[]) {
  const entries = cells.map(
    async ({ cell, outline }) =>
      [cell, { text: await app.getTextInRectWithoutLineBreak(pageNumber, outline) }] as const,
  )
  return Object.fromEntries(await Promise.all(entries))
}
