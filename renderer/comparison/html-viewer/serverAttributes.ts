/** The id of an element, on every one that a difference can name. */
export const NODE_ATTRIBUTE = 'data-zqdid'
/** The name of a workbook's sheet, on its table and style elements. */
export const SHEET_ATTRIBUTE = 'data-zqd-sheetname'

/** The name of the sheet that holds an element of a workbook. */
export function sheetOf(element: Element): string | undefined {
  return element.closest(`table[${SHEET_ATTRIBUTE}]`)?.getAttribute(SHEET_ATTRIBUTE) ?? undefined
}
