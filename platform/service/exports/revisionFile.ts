import {
  DeletedTextRun,
  Document,
  Footer,
  Header,
  InsertedTextRun,
  Packer,
  PageNumber,
  Paragraph,
  Table,
  TableCell,
  TableRow,
  TextRun,
} from 'docx'
import type {
  RevisedBlock,
  RevisedParagraph,
  RevisedRow,
  RevisedRun,
  RevisedTable,
  Revision,
  TrackedChange,
} from '../office/revision/Revision'

/** Hidden text is shown in this colour: hidden, a change to it would be accepted unseen. */
const HIDDEN_COLOR = '808080'
const PAGE_NUMBERS = {
  PAGE: PageNumber.CURRENT,
  NUMPAGES: PageNumber.TOTAL_PAGES,
  SECTIONPAGES: PageNumber.TOTAL_PAGES_IN_SECTION,
}

/** In twentieths of a point, if each column's is known. Some programs would make all columns alike, and break amounts. */
function columnWidthsOf({ rows, columnEdges = [] }: RevisedTable): number[] | undefined {
  const widths = columnEdges.slice(1).map((end, column) => Math.round(20 * (end - columnEdges[column])))
  const fits = ({ cells }: RevisedRow) => cells.reduce((sum, { colSpan }) => sum + colSpan, 0) <= widths.length
  return rows.every(fits) && !widths.includes(0) ? widths : undefined
}

/** A revision as a Word document with tracked changes. */
export function revisionFile({ headers, body, footers }: Revision, date: Date): Promise<Buffer> {
  let lastId = 0
  const stamp = () => ({ id: ++lastId, author: 'Tavrelle', date: date.toISOString().replace(/\.\d+Z$/, 'Z') })
  const tracked = (change?: TrackedChange) => change && { [change === 'inserted' ? 'insertion' : 'deletion']: stamp() }

  function toRuns({ text, format, pageNumber, change }: RevisedRun) {
    return text.split('\n').map((line, index) => {
      const options = {
        text: line,
        children: pageNumber && [PAGE_NUMBERS[pageNumber]],
        break: Math.min(index, 1),
        bold: format.isBold,
        italics: format.isItalic,
        underline: format.isUnderlined ? {} : undefined,
        strike: format.isStruck,
        superScript: format.script === 'raised',
        subScript: format.script === 'lowered',
        size: format.size,
        color: format.isHidden ? HIDDEN_COLOR : undefined,
      }
      if (!change) return new TextRun(options)
      return new (change === 'inserted' ? InsertedTextRun : DeletedTextRun)({ ...options, ...stamp() })
    })
  }

  const toParagraph = ({ runs, level, align, change }: RevisedParagraph) =>
    new Paragraph({
      children: runs.flatMap(toRuns),
      // for Word's navigation. The look of its headings is another than that of the documents
      outlineLevel: level && level - 1,
      alignment: align === 'justify' ? 'both' : align,
      run: tracked(change),
    })

  const toRow = ({ cells, change }: RevisedRow) =>
    new TableRow({
      children: cells.map(
        ({ paragraphs, colSpan, merge }) =>
          new TableCell({ children: paragraphs.map(toParagraph), columnSpan: colSpan, verticalMerge: merge }),
      ),
      ...tracked(change),
    })

  function toChildren(blocks: RevisedBlock[]) {
    return blocks.flatMap((block, index): (Paragraph | Table)[] => {
      if ('runs' in block) return [toParagraph(block)]
      const table = new Table({
        rows: block.rows.map(toRow),
        width: { size: 100, type: 'pct' },
        columnWidths: columnWidthsOf(block),
      })
      // Word joins tables that touch, and wants a paragraph at the end
      return 'runs' in (blocks[index + 1] ?? {}) ? [table] : [table, new Paragraph({})]
    })
  }

  const section = {
    headers: { default: new Header({ children: toChildren(headers) }) },
    footers: { default: new Footer({ children: toChildren(footers) }) },
    children: toChildren(body),
  }
  const styles = { default: { document: { paragraph: { spacing: { after: 120 } } } } }
  return Packer.toBuffer(new Document({ sections: [section], styles, features: { trackRevisions: true } }))
}
