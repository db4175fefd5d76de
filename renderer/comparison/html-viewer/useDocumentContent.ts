/*
 * Turns a document's HTML into either one cleaned page or a list of sheets, and confines its
 * styles by a prefix. `load` fills the refs for rendering; once the sheets are in the DOM,
 * `measureSheets` reads their heights, from which `currentStackOffset` tells where the chosen
 * sheet begins. The order matters: `load` drops the old heights, so the offset is 0 until the
 * sheets are measured again.
 */
import { sum } from 'lodash-es'
import { type Ref, shallowRef } from 'vue'
import type { Side } from '@/session/protocol/DiffRecord'
import { addStyleTagWithPrefix } from './addStyleTagWithPrefix'
import { type CleanDocument, cleanDocumentHtml } from './cleanDocumentHtml'
import { SHEET_ATTRIBUTE } from './serverAttributes'
import { addTableScrollers } from './tableScrollers'

interface ExcelTable {
  /** The sheet's name. */
  key: string
  /** The sheet's table, as cleaned HTML. */
  el: string
}

const sheetNameOf = (element: Element) => element.getAttribute(SHEET_ATTRIBUTE) ?? ''

/** What one viewer shows: a page or the sheets of a workbook, cleaned, with its styles confined to `content`. */
export function useDocumentContent(content: Readonly<Ref<HTMLElement | null>>, side: () => Side) {
  const renderHtml = shallowRef('')
  const excelTables = shallowRef<ExcelTable[]>([])
  const currentExcelTable = shallowRef('')
  // Not reactive: a computed value built on the offset doesn't rerun when the sheets are measured.
  let excelTableHeights: number[] = []
  let scopedStyles: Element[] = []

  /** Returns whether the document is a workbook. */
  function load(html: string): boolean {
    const { body, styles } = cleanDocumentHtml(html)
    const tables = [...body.children].filter(({ localName }) => localName === 'table')
    // One nameless table among the top-level ones makes the whole document a page.
    const isWorkbook = tables.length > 0 && tables.every(sheetNameOf)

    // Done before `innerHTML` is read, or the wrappers would be missing from the rendered text.
    if (!isWorkbook) addTableScrollers(body)
    renderHtml.value = isWorkbook ? '' : body.innerHTML
    excelTables.value = isWorkbook ? tables.map((table) => ({ key: sheetNameOf(table), el: table.outerHTML })) : []
    excelTableHeights = []
    currentExcelTable.value = excelTables.value.at(0)?.key ?? ''
    replaceStyles(styles, isWorkbook)
    return isWorkbook
  }

  function replaceStyles(styles: CleanDocument['styles'], isWorkbook: boolean) {
    const container = content.value
    // Without a container the old styles stay and the new ones are not added, so `load` needs it
    // mounted.
    if (!container) return
    for (const style of scopedStyles) style.remove()

    const ofSide = `[data-html-side="${side()}"]`
    const sheetStyles = isWorkbook ? styles.filter(sheetNameOf) : []
    scopedStyles = [
      ...sheetStyles.map((style) => {
        const ofSheet = `${ofSide} [data-excel-table-sheet="${CSS.escape(sheetNameOf(style))}"]`
        return addStyleTagWithPrefix(style, ofSheet, container, 'white-space: unset;')
      }),
      ...styles
        .filter((style) => !sheetStyles.includes(style))
        .map((style) => addStyleTagWithPrefix(style, ofSide, container)),
    ]
  }

  /** Gives the heights of the sheets, and notes on each where it begins when they stand below one another. */
  function measureSheets(): readonly number[] {
    const sheets = [...(content.value?.querySelectorAll<HTMLElement>('[data-excel-table-sheet]') ?? [])]
    excelTableHeights = sheets.map((sheet) => sheet.querySelector('table')?.offsetHeight ?? 0)
    for (const [position, sheet] of sheets.entries()) sheet.dataset.stackOffset = String(stackOffsetOf(position))
    return excelTableHeights
  }

  // Adds up the heights before a position: with 300, 200 and 500, position 2 gives 500. A key that
  // isn't found comes in as -1, which `slice` would count from the end, so it is raised to 0.
  const stackOffsetOf = (position: number) => sum(excelTableHeights.slice(0, Math.max(position, 0)))
  const currentStackOffset = () =>
    stackOffsetOf(excelTables.value.findIndex(({ key }) => key === currentExcelTable.value))

  return { renderHtml, excelTables, currentExcelTable, currentStackOffset, load, measureSheets }
}
