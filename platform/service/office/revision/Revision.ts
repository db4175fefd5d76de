import type { PageField } from '../../documents/WordSection'
import type { Paragraph, Table, TextFormat } from '../OfficeDocument'

/** What became of a piece of text; absent where both documents have it. */
export type TrackedChange = 'inserted' | 'deleted'

export interface RevisedRun {
  text: string
  format: TextFormat
  /** Each page fills it in by itself. The text is what was last stored. */
  pageNumber?: Exclude<PageField, 'STYLEREF'>
  change?: TrackedChange
}

export interface RevisedParagraph extends Pick<Paragraph, 'level' | 'align'> {
  runs: RevisedRun[]
  /** What became of the paragraph's end. Without that end, the next paragraph goes on from this one. */
  change?: TrackedChange
}

export interface RevisedCell {
  paragraphs: RevisedParagraph[]
  colSpan: number
  /** Its part in a cell that goes over several rows: the first one, or a further one. */
  merge?: 'restart' | 'continue'
}

export interface RevisedRow {
  cells: RevisedCell[]
  change?: TrackedChange
}

export interface RevisedTable extends Pick<Table, 'columnEdges'> {
  rows: RevisedRow[]
}

export type RevisedBlock = RevisedParagraph | RevisedTable

/** Two Word documents in one: without the insertions it is the left one, without the deletions the right one. */
export type Revision = Record<'headers' | 'body' | 'footers', RevisedBlock[]>
