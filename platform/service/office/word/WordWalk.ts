import type { Element } from '@xmldom/xmldom'
import { clamp, dropWhile, range, sum } from 'lodash-es'
import type { ShapePlace } from '../../documents/Passage'
import { symbolText } from '../../documents/symbolText'
import { type Block, type Cell, type Paragraph, type Row, type Run, runsText } from '../OfficeDocument'
import type { OfficePackage } from '../OfficePackage'
import { readObject } from '../readObject'
import {
  attributeOf,
  childOf,
  childrenOf,
  descendantsOf,
  numberAt,
  pointsOf,
  relationshipIdsOf,
  switchAt,
  valueAt,
} from '../xmlElements'
import { dropIdleMarks } from './dropIdleMarks'
import { equationSigns } from './equationSigns'
import { type FieldCode, fieldText, pageFieldOf } from './fieldText'
import { heightSetting } from './heightSetting'
import type { ListCounter, ListLabel } from './ListCounter'
import { markContentsLines } from './markContentsLines'
import { markOpenCells } from './markOpenCells'
import { markShifted } from './markShifted'
import { mergeCells, takeIn } from './mergeCells'
import { hasOwnPlace, pictureSettings } from './pictureSettings'
import { placeOfText, placeOnPage } from './placeOfText'
import { readDiagramTexts } from './readDiagramTexts'
import type { RunFormat, WordRun, WordStyles } from './WordStyles'

const EMU_PER_PIXEL = 9525
/** In characters: how much is shown of the dots or the line that a tab draws. */
const FILLER_LENGTH = 8
/** Word's own limit. */
const MOST_COLUMNS = 63

/** Properties, and what tracked changes have taken away. Every other element is looked into, known or not. */
const PASSED_OVER = new Set(['pPr', 'rPr', 'tblPr', 'trPr', 'tcPr', 'sdtPr', 'sectPr', 'lstStyle', 'del', 'moveFrom'])

/** Where these lead is not part of the text, and often enough they lead nowhere. */
const LINKS = new Set<string | null>(['hyperlink', 'hlinkClick', 'hlinkHover'])

const CHARACTERS = new Map([
  ['tab', '\t'],
  ['ptab', '\t'],
  ['br', '\n'],
  ['cr', '\n'],
  ['noBreakHyphen', '-'],
])

/** Whether a paragraph has anything in it. A run may hold nothing but its look, and where a page once ended. */
function hasContent(element: Element): boolean {
  const name = element.localName ?? ''
  if (PASSED_OVER.has(name) || name === 'lastRenderedPageBreak') return false
  if (name === 't') return element.textContent !== ''
  return element.parentNode?.localName === 'r' || childrenOf(element).some(hasContent)
}

/** Whether a picture or a shape lies behind the text of a part, as on many title pages. */
function hasBackdrop(root: Element | undefined): boolean {
  const isBehind = (anchor: Element) => ['1', 'true'].includes(attributeOf(anchor, 'behindDoc') ?? '')
  const isBelow = (shape: Element) => /z-index:\s*-/.test(attributeOf(shape, 'style') ?? '')
  return (
    descendantsOf(root, 'anchor').some(isBehind) ||
    ['shape', 'rect', 'group'].some((name) => descendantsOf(root, name).some(isBelow))
  )
}

/** Whether a shape has neither an outline nor a colour. So some hide a watermark instead of taking it away. */
function isTransparent(shape: Element): boolean {
  const isOff = (name: string) => ['f', 'false', '0'].includes(attributeOf(shape, name) ?? '')
  // a gradient may end with another opacity
  const opacities = ['opacity', 'opacity2'].map((name) => attributeOf(childOf(shape, 'fill'), name))
  const isClear = opacities[0] !== undefined && opacities.every((opacity) => Number.parseFloat(opacity ?? '0') === 0)
  return isOff('stroked') && (isOff('filled') || isClear)
}

/** In points. */
function columnEdgesOf(table: Element): number[] {
  const widths = childrenOf(childOf(table, 'tblGrid'), 'gridCol').map((column) => pointsOf(column, 'w'))
  return range(widths.length + 1).map((column) => sum(widths.slice(0, column)))
}

/** Whether a cell belongs to the one above it (`vMerge`) or before it (`hMerge`). */
const goesOn = (properties: Element | undefined, merge: 'vMerge' | 'hMerge') =>
  childOf(properties, merge) !== undefined && valueAt(properties, merge) !== 'restart'

const inCapitals = (text: string, { isCapitals }: RunFormat) => (isCapitals ? text.toUpperCase() : text)

/** What the parts of one document share. */
export interface WordContext {
  parts: OfficePackage
  styles: WordStyles
  lists: ListCounter
  /** The part that defines them. */
  listsPath: string
  /** The pages have a colour. */
  hasBackground: boolean
  /** Takes note of a reference to a footnote or an endnote, and gives the sign that stands for it. */
  referToNote(reference: Element): string
}

/** Where the content of an element goes. */
interface Scope {
  blocks: Block[]
  /** What the open paragraph, row and table hold so far. */
  runs?: WordRun[]
  cells?: Cell[]
  rows?: Row[]
  format: RunFormat
  role?: Paragraph['role']
  /** Nothing else can stand behind the text. Cells and text boxes have colours from many places. */
  isOnPaper?: boolean
  /** The width of the drawing that is open, in CSS pixels. */
  width?: number
  isFloating?: boolean
  /** The shape that is open. */
  place?: ShapePlace
  heights?: Paragraph['heights']
}

interface OpenField extends FieldCode {
  /** What it gives to the instruction of another field. Undefined until its own ends. */
  given?: string
  runsBefore: number
  /** What it gave so far. */
  runs: Run[]
}

/** Reads one part of a Word document (the body, a header, a note) as it stands with all tracked changes accepted. */
export class WordWalk {
  readonly #fields: OpenField[] = []
  readonly #continuedCells = new Set<Cell>()
  /** Those that some programs write as a row of cells, of which all but the first are empty. */
  readonly #wideCells = new Set<Cell>()
  readonly #cellProperties = new Map<Cell, Element | undefined>()
  /** Paragraphs whose end was deleted: the next one goes on from them. */
  readonly #unfinished = new Map<Block | undefined, WordRun[]>()
  /** How many blocks of the body stand before the end of each section. The last one ends with the body. */
  readonly sectionEnds = new Map<Element, number>()
  #runCount = 0
  readonly #paragraphs = new Map<Paragraph, Element>()
  /** What fields gave that list the contents. One that has no end would reach over all the text. */
  readonly #listed = new Set<Run>()
  /** It reads a header or a footer. */
  #isInMargin = false

  /** By the element's name. */
  readonly #visitors = new Map(
    Object.entries<(element: Element, scope: Scope) => void>({
      p: this.#paragraph,
      r: this.#run,
      t: (element, scope) => this.#text(element.textContent ?? '', scope),
      textpath: this.#drawnText,
      sym: this.#symbol,
      tbl: this.#table,
      tr: this.#row,
      tc: this.#cell,
      fldChar: this.#field,
      instrText: this.#field,
      fldSimple: this.#field,
      footnoteReference: (element, scope) => this.#write(this.context.referToNote(element), scope),
      endnoteReference: (element, scope) => this.#write(this.context.referToNote(element), scope),
      footnoteRef: (_, scope) => this.#write(this.noteSign ?? '', scope),
      endnoteRef: (_, scope) => this.#write(this.noteSign ?? '', scope),
      AlternateContent: (element, scope) => this.#firstWithContent(childrenOf(element), scope),
      // the object itself, and only without it the picture that stands for it
      object: (element, scope) => this.#firstWithContent(childrenOf(element).reverse(), scope),
      txbxContent: (element, scope) =>
        this.#visitChildren(element, {
          ...scope,
          isOnPaper: false,
          place: placeOfText(element),
          ...placeOnPage(element),
        }),
      relIds: this.#diagram,
      inline: this.#drawing,
      anchor: this.#drawing,
    }),
  )

  /** `noteSign` is the number of the note that is being read. */
  constructor(
    private readonly context: WordContext,
    private readonly path: string,
    private readonly noteSign?: string,
  ) {}

  read(root: Element | undefined): Block[] {
    this.#isInMargin = root?.localName === 'hdr' || root?.localName === 'ftr'
    const blocks: Block[] = []
    const role = this.noteSign === undefined ? undefined : 'note'
    const isOnPaper = !this.context.hasBackground && !hasBackdrop(root)
    this.#visitChildren(root, { blocks, format: {}, role, isOnPaper })
    markContentsLines(this.#paragraphs, this.#listed)
    return blocks
  }

  #visitChildren(parent: Element | undefined, scope: Scope) {
    for (const child of childrenOf(parent)) this.#visit(child, scope)
  }

  #visit(element: Element, scope: Scope) {
    const name = element.localName ?? ''
    const [character, visitor] = [CHARACTERS.get(name), this.#visitors.get(name)]
    if (character) this.#write(character, scope)
    else if (visitor) visitor.call(this, element, scope)
    else if (!PASSED_OVER.has(name)) this.#other(element, scope)
  }

  #add(run: WordRun, { runs, blocks, role }: Scope) {
    this.#runCount += 1
    for (const field of this.#fields) field.runs.push(run)
    if (runs) runs.push(run)
    else blocks.push({ kind: 'paragraph', runs: [run], role })
  }

  /** What a field inside another one's instruction gave is not shown. */
  #takeBack(count: number, { runs }: Scope) {
    this.#runCount -= count
    if (count > 0) runs?.splice(-count)
  }

  #write(text: string, scope: Scope) {
    const [pageField] = this.#fields.flatMap(({ instruction }) => pageFieldOf(instruction, this.#isInMargin) ?? [])
    if (text) this.#add({ text, format: scope.format, pageField }, scope)
  }

  #text(text: string, scope: Scope) {
    const { font = '' } = scope.format
    // a line feed in the XML is a blank to Word
    const typed = text
      .replace(/[\r\n]/g, ' ')
      .replace(/[\uf020-\uf0ff]/g, (sign) => symbolText(font, sign.charCodeAt(0)))
    this.#write(inCapitals(typed, scope.format), scope)
  }

  /** A text that is drawn, such as a watermark, stands by itself. */
  #drawnText(element: Element, scope: Scope) {
    if (isTransparent(element.parentNode as Element)) return
    this.#text(attributeOf(element, 'string') ?? '', { ...scope, runs: undefined })
  }

  #symbol(element: Element, scope: Scope) {
    const code = Number.parseInt(attributeOf(element, 'char') ?? '', 16)
    this.#write(symbolText(attributeOf(element, 'font') ?? '', code), scope)
  }

  #run(element: Element, scope: Scope) {
    // in an equation the run's own properties follow those of the equation
    const format = this.context.styles.runFormat(scope.format, childrenOf(element, 'rPr').at(-1))
    const isUnseen = scope.isOnPaper && format.isWhite && !format.isShaded
    this.#visitChildren(element, { ...scope, format: isUnseen ? { ...format, isHidden: true } : format })
  }

  #paragraph(element: Element, scope: Scope) {
    const { styles, lists } = this.context
    const properties = childOf(element, 'pPr')
    const endMark = childOf(properties, 'rPr')
    const isUnfinished = childOf(endMark, 'del') ?? childOf(endMark, 'moveFrom')
    const { look, list, format } = styles.paragraph(properties)

    const before = this.#unfinished.get(scope.blocks.at(-1)) ?? []
    if (before.length > 0) scope.blocks.pop()
    const section = childOf(properties, 'sectPr')
    // what only ends a section is no paragraph to Word
    const isCounted = !isUnfinished && (!section || before.length > 0 || hasContent(element))
    const label = this.#label(isCounted ? lists.next(list) : undefined, styles.runFormat(format, endMark))
    const runs = [...label, ...before]
    // a paragraph inside a paragraph stands in a text box, and follows the one that the box is tied to
    const boxes: Block[] = []
    this.#visitChildren(element, { blocks: boxes, runs, format, role: 'box', isOnPaper: scope.isOnPaper })

    for (const [index, tab] of runs.filter(({ text }) => text === '\t').entries()) {
      tab.text = look.tabStops?.[index]?.filler?.repeat(FILLER_LENGTH) ?? tab.text
    }
    markShifted(runs.slice(label.length))
    if (!switchAt(properties, 'bidi')) dropIdleMarks(runs)
    const paragraph: Paragraph = { kind: 'paragraph', runs, ...look, numberLength: runsText(label).length }
    this.#paragraphs.set(paragraph, element)
    paragraph.role = scope.role ?? look.role
    paragraph.place = scope.place
    paragraph.isFloating = scope.isFloating
    paragraph.heights = scope.heights
    if (isUnfinished) this.#unfinished.set(paragraph, runs)
    if (runsText(runs).trim()) scope.blocks.push(paragraph)
    scope.blocks.push(...boxes)
    if (section) this.sectionEnds.set(section, scope.blocks.length)
  }

  /** A paragraph's number or bullet, set like the paragraph's end: of that look only this says or shows something. */
  #label(label: ListLabel | undefined, endFormat: RunFormat): WordRun[] {
    if (!label) return []
    const { styles, listsPath } = this.context
    const [drawn] = label.picture ? new WordWalk(this.context, listsPath).read(label.picture) : []
    if (drawn?.kind === 'paragraph') return [...drawn.runs, { text: ' ', format: {} }]
    const format = styles.runFormat(endFormat, label.properties)
    const { isBold, size, isStruck, isSmallCapitals } = format
    return [{ text: inCapitals(label.text, format), format: { isBold, size, isStruck, isSmallCapitals } }]
  }

  #table(element: Element, { blocks, format, role }: Scope) {
    const rows: Row[] = []
    this.#visitChildren(element, { blocks, rows, format, role })
    mergeCells(rows, this.#continuedCells)
    markOpenCells(rows, childOf(element, 'tblPr'), this.#cellProperties)
    // only the first rows can be the head
    for (const row of dropWhile(rows, 'isRepeated')) row.isRepeated = false
    if (rows.length > 0) blocks.push({ kind: 'table', rows, columnEdges: columnEdgesOf(element) })
  }

  #row(element: Element, scope: Scope) {
    const properties = childOf(element, 'trPr')
    if (childOf(properties, 'del')) return
    const skipped = Math.min(numberAt(properties, 'gridBefore') ?? 0, MOST_COLUMNS)
    const cells: Cell[] = skipped > 0 ? [{ blocks: [], colSpan: skipped, rowSpan: 1 }] : []
    this.#visitChildren(element, { ...scope, cells: scope.rows && cells })
    if (cells.length > 0) scope.rows?.push({ cells, isRepeated: switchAt(properties, 'tblHeader') })
  }

  #cell(element: Element, scope: Scope) {
    const properties = childOf(element, 'tcPr')
    if (childOf(properties, 'cellDel')) return
    if (!scope.cells) return this.#visitChildren(element, scope)
    const cell: Cell = {
      blocks: [],
      colSpan: clamp(numberAt(properties, 'gridSpan') ?? 1, 1, MOST_COLUMNS),
      rowSpan: 1,
      height: heightSetting(element),
    }
    this.#cellProperties.set(cell, properties)
    if (goesOn(properties, 'vMerge')) this.#continuedCells.add(cell)
    if (valueAt(properties, 'hMerge') === 'restart') this.#wideCells.add(cell)
    this.#visitChildren(element, { blocks: cell.blocks, format: scope.format })

    const before = scope.cells.at(-1)
    if (before && this.#wideCells.has(before) && goesOn(properties, 'hMerge')) {
      before.colSpan += cell.colSpan
      takeIn(before, cell)
    } else scope.cells.push(cell)
  }

  /** A field's stored result is ordinary text. One that comes in pieces may reach over several paragraphs. */
  #field(element: Element, scope: Scope) {
    const [open, piece] = [this.#fields.at(-1), attributeOf(element, 'fldCharType') ?? element.localName]
    if (piece === 'instrText' && open) {
      if (open.given === undefined) open.instruction += element.textContent
      else open.given += element.textContent
      open.isHidden = scope.format.isHidden
    }
    if (piece === 'separate' && open) {
      this.#takeBack(this.#runCount - open.runsBefore, scope)
      open.given = ''
    }
    if (piece === 'begin' || piece === 'fldSimple') {
      const instruction = attributeOf(element, 'instr') ?? ''
      this.#fields.push({ instruction, form: childOf(element, 'ffData'), runsBefore: this.#runCount, runs: [] })
    }
    if (piece === 'fldSimple') this.#visitChildren(element, scope)
    if (piece !== 'end' && piece !== 'fldSimple') return
    const ended = this.#fields.at(-1)
    if (ended?.runsBefore === this.#runCount) {
      const pageField = pageFieldOf(ended.instruction, this.#isInMargin)
      // a program that does not lay out pages stores no number
      const hasNumber = pageField && pageField !== 'STYLEREF'
      this.#write(hasNumber ? '1' : fieldText(ended), scope)
    }
    if (ended && /^\s*TOC\b/i.test(ended.instruction)) for (const run of ended.runs) this.#listed.add(run)
    this.#fields.pop()
    const outer = this.#fields.at(-1)
    if (outer && ended?.given && outer.given === undefined) outer.instruction += ended.given
  }

  /** Walks the first that has content, of elements that say one thing in different ways. */
  #firstWithContent(elements: Element[], scope: Scope) {
    const runsBefore = this.#runCount
    for (const element of elements) if (this.#runCount === runsBefore) this.#visit(element, scope)
  }

  #drawing(element: Element, scope: Scope) {
    const isGroup = descendantsOf(element, 'blip').length > 1
    const width = Number(attributeOf(childOf(element, 'extent'), 'cx')) / EMU_PER_PIXEL
    const isFloating = element.localName === 'anchor'
    this.#visitChildren(element, { ...scope, width: (!isGroup && width) || undefined, isFloating })
  }

  #diagram(element: Element, scope: Scope) {
    this.#other(element, scope)
    scope.blocks.push(...readDiagramTexts(this.context.parts, this.path, element))
  }

  #other(element: Element, scope: Scope) {
    if (element.namespaceURI?.endsWith('/math')) {
      const { before = '', after = '', script = scope.format.script } = equationSigns(element)
      this.#write(before, scope)
      this.#visitChildren(element, { ...scope, format: { ...scope.format, script } })
      return this.#write(after, scope)
    }
    const { parts } = this.context
    const ids = LINKS.has(element.localName) ? [] : relationshipIdsOf(element).filter(Boolean)
    const isFloating = scope.isFloating || hasOwnPlace(element)
    const shown = { width: scope.width, isFloating, ...pictureSettings(element) }
    const object = ids.map((id) => readObject(parts, parts.relationship(this.path, id), shown)).find(Boolean)
    if (object) this.#add(object, scope)
    // what a picture refers to further in is the same picture in other formats
    if (element.localName !== 'blip') this.#visitChildren(element, scope)
  }
}
