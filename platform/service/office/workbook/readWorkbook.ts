import { type CellObject, read, utils, type WorkSheet } from '@e965/xlsx'
import { type Element, XMLSerializer } from '@xmldom/xmldom'
import { strToU8, zipSync } from 'fflate'
import { escape as escapeXml, sortBy } from 'lodash-es'
import { type OfficePackage, parseXml, readPackage } from '../OfficePackage'
import { attributeOf, childOf, childrenOf, descendantsOf, relationshipIdsOf } from '../xmlElements'
import { BUILT_IN_FORMATS, cellTexts } from './cellTexts'
import { readExtras } from './readExtras'
import type { Merge, Sheet, SheetCell } from './Sheet'
import { withWholeTexts } from './withWholeTexts'

/** Nearly all of a sheet's XML. It is left to the library, which reads it far faster than a tree can be built. */
const SHEET_DATA = /(<(?:\w+:)?sheetData\b[^>]*(?<!\/)>).*(<\/(?:\w+:)?sheetData>)/s
const SHEET_DATA_END = /<\/(?:\w+:)?sheetData>|<(?:\w+:)?sheetData\b[^<>]*\/>/
const HIDDEN_ROW = /<(?:\w+:)?row\s[^>]*\bhidden=["'](?:1|true)["'][^>]*>/g

const isOn = (element: Element | undefined, name: string) => ['1', 'true'].includes(attributeOf(element, name) ?? '')

/** The styles with the built-in formats spelt out: the library knows those in their American form only. */
function withBuiltInFormats(styles: Element): Uint8Array {
  const builtIn = Object.entries(BUILT_IN_FORMATS).map(
    ([id, code]) => `<numFmt numFmtId="${id}" formatCode="${escapeXml(code)}"/>`,
  )
  const list = parseXml(`<numFmts xmlns="${styles.namespaceURI}">${builtIn.join('')}</numFmts>`)
  for (const own of childrenOf(styles, 'numFmts')) {
    // the workbook's own formats come after the built-in ones, which they then replace
    for (const entry of childrenOf(own)) list.appendChild(entry)
    styles.removeChild(own)
  }
  styles.insertBefore(list, styles.firstChild)
  return strToU8(new XMLSerializer().serializeToString(styles))
}

/** A sheet up to its last cell. Of a link behind the cells, the library makes a cell for each that it claims to cover. */
function withoutLinks(xml: string): string {
  const end = SHEET_DATA_END.exec(xml)
  if (!end) throw new Error('A sheet has no cells')
  return xml.slice(0, end.index + end[0].length)
}

/** The library gets the parts that were checked here, never the upload itself: it takes any bytes for a sheet. */
function readWithLibrary(parts: OfficePackage, mainPath: string) {
  const entries = { ...parts.entries }
  for (const path of parts.related(mainPath, 'worksheet'))
    entries[parts.entryName(path)] = strToU8(withoutLinks(withWholeTexts(parts.text(path))))
  for (const path of parts.related(mainPath, 'styles'))
    entries[parts.entryName(path)] = withBuiltInFormats(parts.xml(path))
  for (const path of parts.related(mainPath, 'sharedStrings')) {
    // parsed here to make sure: the library reads on over malformed texts, and over missing ones
    parts.xml(path)
    entries[parts.entryName(path)] = strToU8(withWholeTexts(parts.text(path)))
  }
  return read(zipSync(entries, { level: 0 }), { cellNF: true, cellHTML: false, sheetStubs: true, xlfn: true })
}

function usedCells(sheet: WorkSheet, isFrom1904: boolean): SheetCell[] {
  const cells = Object.entries<CellObject>(sheet).flatMap(([address, cell]) => {
    const texts = address.startsWith('!') ? undefined : cellTexts(cell, isFrom1904)
    if (!texts?.text) return []
    const { r: row, c: column } = utils.decode_cell(address)
    return { row, column, ...texts, isNumber: cell.t === 'n' }
  })
  return sortBy(cells, 'row', 'column')
}

function toMerge(element: Element): Merge {
  const { s: start, e: end } = utils.decode_range(attributeOf(element, 'ref') ?? '')
  return { top: start.r, left: start.c, bottom: end.r, right: end.c }
}

function readSheets(parts: OfficePackage, showLife?: () => void): Sheet[] {
  const { path: mainPath, root } = parts.mainPart('workbook')
  const book = readWithLibrary(parts, mainPath)
  const isFrom1904 = isOn(childOf(root, 'workbookPr'), 'date1904')
  const entries = childrenOf(childOf(root, 'sheets'), 'sheet')
  if (entries.length === 0 || new Set(book.SheetNames).size !== entries.length) throw new Error('Sheets are missing')

  return entries.map((entry, position): Sheet => {
    showLife?.()
    const { type, target: path } = parts.relationship(mainPath, relationshipIdsOf(entry)[0])
    const xml = parts.text(path)
    const sheet = parseXml(xml.replace(SHEET_DATA, '$1$2'))
    const name = book.SheetNames[position]
    // a sheet that the library fails on is left out without a word
    const grid = type === 'chartsheet' ? {} : book.Sheets[name]
    if (!grid) throw new Error(`Sheet ${name} was not read`)
    return {
      name,
      isHidden: (attributeOf(entry, 'state') ?? 'visible') !== 'visible',
      cells: usedCells(grid, isFrom1904),
      merges: descendantsOf(sheet, 'mergeCell').map(toMerge),
      hiddenRows: new Set(xml.match(HIDDEN_ROW)?.map((row) => Number(/\sr=["'](\d+)/.exec(row)?.[1]) - 1)),
      columnRanges: descendantsOf(childOf(sheet, 'cols'), 'col').map((range) => ({
        first: Number(attributeOf(range, 'min')) - 1,
        last: Number(attributeOf(range, 'max')) - 1,
        width: Number(attributeOf(range, 'width')) || undefined,
        isHidden: isOn(range, 'hidden'),
      })),
      extras: readExtras(parts, path, sheet),
    }
  })
}

/** The sheets of a workbook. Throws, with a message for the user, where it cannot be read whole. */
export const readWorkbook = (bytes: Uint8Array, name: string, showLife?: () => void) =>
  readPackage(bytes, name, (parts) => readSheets(parts, showLife))
