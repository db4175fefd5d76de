/*
 * Turns a clicked point into text selections that follow a sentence, a paragraph or a table
 * instead of the pointer. Both entry points first find the character range at the point, then
 * widen it over neighbouring columns of the same page, and finally add one selection for each
 * piece found on other pages. Pieces are collected in reading order and pass through `toGroup`,
 * which drops the missing ones and trims the rest. Character ranges belong to a single page, which
 * is why a structure over several pages needs a group.
 */
import { hasText, type TextPageView } from '@viewer/annotations/selection/TextPageView'
import { TextSelection } from '@viewer/annotations/selection/TextSelection'
import { TextSelectionGroup } from '@viewer/annotations/selection/TextSelectionGroup'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import { groupElementsByPage } from '@viewer/core/pageText/groupElementsByPage'
import {
  type ElementBlockInfo,
  getCellRow,
  getRectCenter,
  getTableGridKey,
  isPointInRect,
  isTableCell,
  type Point,
  SelectionMode,
} from '@viewer/core/viewerUtils'
import { extendSentenceAcrossBlocks, findBlockRange, findSentenceContinuation } from './sentenceContinuation'

// Selections that follow the structure of the page. All points are those of the unrotated page.

export type StructureSource = Pick<
  PdfViewerApp,
  'pages' | 'mouseBehaviorConfig' | 'getParagraphMerged' | 'getTableCellsByClickedCell'
>

export interface StructuredSelection {
  /** In reading order. Empty when there is no text at the point. */
  group: TextSelectionGroup
  /** It is running text, whose line breaks mean nothing. */
  removeLineBreak: boolean
}

/** The block at the point with its parts in other columns and on other pages or, if so configured, its whole table. */
export async function selectElementOrTable(
  app: StructureSource,
  pageView: TextPageView,
  point: Point,
): Promise<StructuredSelection> {
  const blocks = await pageView.pdfPage.getElementBlockInfos()
  const block = blocks.find(({ outline }) => isPointInRect(outline, point))
  // With any other configuration a table cell is treated like a paragraph block below.
  if (isTableCell(block) && app.mouseBehaviorConfig.dbClickOnCell === SelectionMode.SelectTable) {
    const selections = []
    // Each list of cells gives one selection, and awaiting them in turn keeps the order of the
    // lists.
    for (const cells of await app.getTableCellsByClickedCell(block)) selections.push(await selectTablePart(app, cells))
    return { group: await toGroup(selections), removeLineBreak: false }
  }
  return { group: await toGroup(await selectElementAt(app, pageView, point)), removeLineBreak: true }
}

/** The sentence at the point, as far as it goes on in the other parts of its paragraph. */
export async function selectSentence(
  app: StructureSource,
  pageView: TextPageView,
  point: Point,
): Promise<StructuredSelection> {
  const { pdfPage } = pageView
  const sentence = await pdfPage.getExpandSentenceIndexesByPoint(...point)
  // A negative start means that no sentence was found, so the paragraph need not be asked for.
  if (sentence[0] < 0) return { group: await toGroup([]), removeLineBreak: true }
  const { acrossColumn, acrossPage } = await app.getParagraphMerged(pageView.id, ...point, true)
  // Columns come before pages, because only a sentence that fills its paragraph's text on this
  // page can go on elsewhere.
  const { indexes, beforeFull, afterFull } = await extendSentenceAcrossBlocks(pdfPage, sentence, {
    before: acrossColumn.beforeBlocks.length,
    after: acrossColumn.afterBlocks.length,
  })
  const text = await pdfPage.getRangeText(indexes[0], indexes[1] - indexes[0])

  // Walks away from the clicked page, nearest page first, and stops at the first page that does
  // not continue the sentence. Going past a gap would join pieces that do not belong together.
  async function continueOn(blocks: ElementBlockInfo[], backwards: boolean) {
    const selections: TextSelection[] = []
    // Grows with each page found, since the next piece is accepted only if it still makes a single
    // sentence with all the text before it. Both directions start from the text of the clicked
    // page.
    let sentenceSoFar = text
    for (const parts of await groupElementsByPage(blocks.map(({ page = -1, index = -1 }) => ({ page, index })))) {
      // `pageNumber` counts from 1 and `pages` from 0.
      const otherView = app.pages[parts[0].pageNumber - 1]
      if (!hasText(otherView)) break
      const found = await findSentenceContinuation(otherView.pdfPage, parts, sentenceSoFar, backwards)
      if (!found) break
      selections.push(toSelection(otherView, found.indexes, found.point))
      sentenceSoFar = found.text
      // The piece leaves some of the paragraph on this page uncovered, so the sentence has its
      // start or end here.
      if (!found.beforeFull || !found.afterFull) break
    }
    return selections
  }

  // The earlier blocks are turned round so that the nearest comes first, as `continueOn` expects.
  const before = beforeFull ? await continueOn(acrossPage.beforeBlocks.toReversed(), true) : []
  const after = afterFull ? await continueOn(acrossPage.afterBlocks, false) : []
  // The search backwards found its pages nearest first: from page 3 it yields 2, then 1, and is
  // reversed to 1, 2 before page 3 follows.
  const group = await toGroup([...before.reverse(), toSelection(pageView, indexes, point), ...after])
  return { group, removeLineBreak: true }
}

async function selectElementAt(app: StructureSource, pageView: TextPageView, point: Point) {
  const { pdfPage } = pageView
  let [start, end] = await pdfPage.getElementBlockIndexesByPoint(...point)
  if (start < 0) return []
  const { acrossColumn, acrossPage } = await app.getParagraphMerged(pageView.id, ...point, true)
  // The loop only counts the parts; each step looks at the character just before the current
  // start. If the block starts at 40 and the one before it at 25, `start` becomes 25 and the next
  // lookup is at 24. A negative answer leaves it unchanged.
  for (const _ of acrossColumn.beforeBlocks) {
    const [earlierStart] = await pdfPage.getElementBlockCharRange(start - 1)
    if (earlierStart >= 0) start = earlierStart
  }
  // `Math.max` keeps the end reached so far when a lookup finds no block and answers with a
  // negative index.
  for (const _ of acrossColumn.afterBlocks) end = Math.max(end, (await pdfPage.getElementBlockCharRange(end + 1))[1])

  const selections = []
  for (const block of acrossPage.beforeBlocks) selections.push(await selectBlock(app, block))
  selections.push(toSelection(pageView, [start, end], point))
  for (const block of acrossPage.afterBlocks) selections.push(await selectBlock(app, block))
  return selections
}

/**
 * A block without a page gets the index -1, where the array holds nothing, and so yields null
 * instead of a selection.
 */
async function selectBlock(app: StructureSource, { page = -1, outline }: ElementBlockInfo) {
  const pageView = app.pages[page]
  if (!hasText(pageView)) return null
  return toSelection(pageView, await findBlockRange(pageView.pdfPage, outline), getRectCenter(outline))
}

/** From the first filled cell of the first row to the last filled cell of the last row. */
async function selectTablePart(app: StructureSource, blocks: ElementBlockInfo[]) {
  const cells = blocks.filter(isTableCell)
  // An empty list leads to the index -1 as well, so the check that follows also protects the
  // access to `cells[0]`.
  const pageView = app.pages[cells.at(0)?.page ?? -1]
  if (!hasText(pageView)) return null
  const { table } = cells[0]
  // Whether a cell is filled is read from the table's record, not from the text of the page.
  const filled = cells.filter(({ cell }) => table.cells[cell]?.text)
  const first = filled.find(({ cell }) => getCellRow(cell) === 0)
  // The key made from the table's grid supplies the number of the last row. With no filled cell in
  // the first or the last row the whole part is left out.
  const last = filled.findLast(({ cell }) => getCellRow(cell) === getCellRow(getTableGridKey(table)))
  if (!first || !last) return null
  // Only the two outer cells are looked up: one range from the start of the first to the end of
  // the last takes in all characters between them.
  const [start] = await findBlockRange(pageView.pdfPage, first.outline)
  const [, end] = await findBlockRange(pageView.pdfPage, last.outline)
  return toSelection(pageView, [start, end], getRectCenter(first.outline))
}

function toSelection(pageView: TextPageView, [start, end]: readonly [number, number], point: Point): TextSelection {
  // The point is kept on the selection itself, in the coordinates of that selection's own page.
  return Object.assign(new TextSelection(start, end, { pageView }), { point })
}

/** Leaves out the parts in which the engine has found no text. */
async function toGroup(selections: (TextSelection | null)[]): Promise<TextSelectionGroup> {
  // Trimming waits until all parts have been added, and callers get the group only after it is
  // done.
  const group = new TextSelectionGroup()
  for (const selection of selections) if (selection && selection.from >= 0) group.addSelection(selection)
  await group.trimSelections()
  return group
}
