import type { ElementBlockInfo, ElementBlockTable } from '@engine/ElementBlockInfo'
import { getCellRow, isTableCell, type TableRowText } from './tables'

/** What a selection covers of one element: a block with its text, or a part of a table with its rows. */
export interface SelectedElement extends Partial<ElementBlockInfo> {
  selectedText?: string
  /** In place of `selectedText` on a page without element blocks. */
  text?: string
  rows?: TableRowText[]
  /** On a table joined from several parts: their element indexes. */
  mergedTableIndexs?: number[]
}

/**
 * Joins the rows of the parts of one table. `first` is the table's first part, whose record tells
 * which rows a page break has cut in two.
 */
export function mergeCrossPageTableRows(
  parts: readonly SelectedElement[],
  first?: Pick<SelectedElement, 'table'>,
): TableRowText[] {
  const merge = first?.table?.page_merged_table
  const cellsByPart = typeof merge === 'object' ? merge?.cells_idx : undefined
  const cellKeysOf = (part?: SelectedElement) => Object.keys(cellsByPart?.[String(part?.index)] ?? {})

  const merged: TableRowText[] = []
  parts.forEach((part, position) => {
    const rows = [...(part.rows ?? [])]
    const keyAbove = cellKeysOf(parts[position - 1]).at(-1)
    const keyBelow = cellKeysOf(part).at(0)
    if (keyAbove && keyBelow && getCellRow(keyAbove) === getCellRow(keyBelow)) {
      const [upper, lower] = [merged.at(-1), rows.at(0)]
      if (upper && lower) {
        merged[merged.length - 1] = joinCutRow(upper, lower)
        rows.shift()
      }
    }
    merged.push(...rows)
  })
  return merged
}

function joinCutRow(upper: TableRowText, lower: TableRowText): TableRowText {
  const cols = upper.cols.map((entry, position) => {
    const rest = lower.cols.at(position)
    return rest ? { ...entry, text: `${entry.text}\n${rest.text}` } : entry
  })
  return { ...upper, cols }
}

/** Joins the pieces of paragraphs and tables that continue over pages. `elements` are in selection order. */
export function mergeCrossPageElements(
  elements: readonly SelectedElement[],
  pageBlocks: readonly ElementBlockInfo[],
): SelectedElement[] {
  const merged: SelectedElement[] = []
  for (const element of elements) {
    const listsElement = (indexes?: number[]) => indexes?.some((index) => index === element.index)
    if (element.type?.startsWith('PARAGRAPH')) {
      const start = merged.find((earlier) => listsElement(earlier.page_merged_paragraph?.paragraph_indices))
      if (start) start.selectedText = `${start.selectedText}\n${element.selectedText}`
      else merged.push({ ...element })
    } else if (!merged.some((earlier) => listsElement(earlier.mergedTableIndexs))) {
      merged.push(withOtherTableParts(element, elements, pageBlocks))
    }
  }
  return merged
}

function withOtherTableParts(
  element: SelectedElement,
  elements: readonly SelectedElement[],
  pageBlocks: readonly ElementBlockInfo[],
): SelectedElement {
  const merge = element.table?.page_merged_table
  if (merge === undefined || merge === null) return element
  const continues = typeof merge === 'number'
  const parts = elements.filter(({ index, table }) =>
    continues ? table?.page_merged_table === merge : String(index) in merge.cells_idx,
  )
  const first = continues ? pageBlocks.find(({ index }) => index === merge) : element
  return {
    ...element,
    rows: mergeCrossPageTableRows(parts, first),
    mergedTableIndexs: parts.flatMap(({ index }) => index ?? []),
  }
}

/** The element indexes of all parts of a table. `readBlocks` takes a page index from 0. */
export async function getMergedTableIndexes(
  table: ElementBlockTable,
  readBlocks: (pageIndex: number) => Promise<readonly ElementBlockInfo[]>,
): Promise<number[]> {
  const findTable = async (pageIndex: number, matches: (candidate: ElementBlockTable) => boolean) =>
    (await readBlocks(pageIndex)).filter(isTableCell).find((cell) => matches(cell.table))?.table

  // records that refer to each other without ever reaching a first part must not keep us searching
  const visited = new Set<number>()
  let part = table
  while (typeof part.page_merged_table === 'number' && !visited.has(part.index)) {
    visited.add(part.index)
    const firstIndex = part.page_merged_table
    const earlier =
      (await findTable(part.page, ({ index }) => index === firstIndex)) ??
      (await findTable(part.page - 1, ({ index, page_merged_table }) =>
        [index, page_merged_table].includes(firstIndex),
      ))
    if (!earlier) break
    part = earlier
  }
  const merge = part.page_merged_table
  return merge && typeof merge === 'object' ? Object.keys(merge.cells_idx).map(Number) : [part.index]
}
