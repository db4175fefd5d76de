import { readFile } from 'node:fs/promises'
import type { CompareProgress } from '@/session/protocol/CompareRecord'
import type { JobDocument } from '../compare/ComparisonJob'
import { htmlPathOf, isWorkbook } from '../documents/documentFormat'
import type { ReadDocument } from '../documents/ReadDocument'
import { readPdf } from '../documents/readPdf'
import { refuseNameless } from '../documents/refuseNameless'
import { writeResult } from '../storage/resultFiles'
import { writeFileDurably } from '../storage/writeDurably'
import { storeDocumentText } from '../text/storeDocumentText'
import type { KnownCompany } from './findRelatedParties'
import type { RepeatRule } from './findRepeats'
import { type PreparedDocument, RepeatChecker } from './RepeatChecker'

/** One pair of a project. */
export interface RepeatJob {
  documents: [JobDocument, JobDocument]
  /** What all pairs of the project share. With `companies` the baseline lists related parties. */
  project: { id: number; whitelist: string[]; hasBaseline: boolean; companies?: KnownCompany[] }
  rule: RepeatRule
  resultPath: string
  idsFrom?: number
  /** No other pair of the project waits. */
  isLast: boolean
}

/** The documents of the project whose pairs are running, so that each is read once. A refusal is kept too. */
let open: { key: string; checker: RepeatChecker; documents: Map<string, Promise<PreparedDocument>> } | undefined

async function readBaselineWorkbook(
  bytes: Uint8Array,
  { name, path }: JobDocument,
  showLife: () => void,
): Promise<ReadDocument> {
  const [{ readWorkbook }, { layOutSheet }, { renderWorkbook }] = await Promise.all([
    import('../office/workbook/readWorkbook'),
    import('../office/workbook/layOutSheet'),
    import('../office/renderDocument'),
  ])
  const sheets = readWorkbook(bytes, name, showLife).map((sheet) => {
    showLife()
    return layOutSheet(sheet)
  })
  const workbook = renderWorkbook(sheets, (sheet) => {
    showLife()
    return sheets.indexOf(sheet)
  })
  writeFileDurably(htmlPathOf(path), workbook.html)
  return workbook
}

export async function runRepeatJob(job: RepeatJob, onProgress: (progress: CompareProgress) => void) {
  const key = JSON.stringify(job.project)
  if (open?.key !== key) open = { key, checker: new RepeatChecker(job.project.whitelist), documents: new Map() }
  const { checker, documents } = open
  if (job.isLast) open = undefined

  /** Tells the queue that this job has not hung. Whoever works long calls it now and then. */
  const showLife = () => onProgress({})

  async function read(file: JobDocument, isBaseline: boolean) {
    const bytes = await readFile(file.path)
    const document = await (isBaseline && isWorkbook(file.name)
      ? readBaselineWorkbook(bytes, file, showLife)
      : readPdf(bytes, file.name, (done) => done % 20 === 0 && showLife()))
    showLife()
    refuseNameless(file.name, document)
    storeDocumentText(file.path, document)
    showLife()
    return checker.prepare(document, isBaseline ? job.project.companies : undefined)
  }

  function prepared(file: JobDocument, isBaseline = false) {
    const document = documents.get(file.path) ?? read(file, isBaseline)
    documents.set(file.path, document)
    return document
  }

  const parse1_start_time = Date.now() / 1000
  const left = await prepared(job.documents[0], job.project.hasBaseline)
  const right = await prepared(job.documents[1])
  showLife()
  const result = checker.check(left, right, job.rule, job.idsFrom)
  showLife()
  writeResult(job.resultPath, result)
  const [file1_page_count, file2_page_count] = result.pageInfo.map(({ length }) => length)
  const time_table = { parse1_start_time, process_finished_time: Date.now() / 1000 }
  return {
    total_diff: result.total_diff,
    similarity: result.similarity,
    time_table,
    file1_page_count,
    file2_page_count,
  }
}
