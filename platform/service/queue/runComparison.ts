import { readFile } from 'node:fs/promises'
import type { CompareProgress, CompareTimeTable } from '@/session/protocol/CompareRecord'
import type { ComparisonJob } from '../compare/ComparisonJob'
import { compareDocuments } from '../compare/compareDocuments'
import { type Reader, readPair } from '../office/readPair'
import { storeRenditions } from '../office/storeRenditions'
import { writeResult } from '../storage/resultFiles'
import { storeDocumentText } from '../text/storeDocumentText'

/** How often long work shows a sign of life, in seconds: the queue ends what is silent. */
const REPORT_INTERVAL = 10

/** Reading a document is nearly all of the work, in percent. */
const SHARE_OF_ONE_DOCUMENT = 45

const now = () => Date.now() / 1000

export async function runComparison(job: ComparisonJob, onProgress: (progress: CompareProgress) => void) {
  const state: CompareProgress = { progress: 0 }
  const time_table: CompareTimeTable = {}
  let reported = now()

  function report(changes: CompareProgress = {}) {
    reported = now()
    onProgress(Object.assign(state, changes))
  }

  /** Tells that this job has not hung. Whoever works long calls it at every step. */
  function showLife() {
    if (now() - reported >= REPORT_INTERVAL) report()
  }

  async function read<Content>(file: 1 | 2, reader: Reader<Content>) {
    const { path, name } = job.documents[file - 1]
    const start = now()
    const content = await reader(await readFile(path), name, (done, total) => {
      const progress = Math.round(SHARE_OF_ONE_DOCUMENT * (file - 1 + done / total))
      // steps of five keep a long document from flooding the lists' streams
      const isStep = done === total || progress >= (state.progress ?? 0) + 5
      if (!isStep && now() - reported < REPORT_INTERVAL) return
      report({ progress, [`file${file}_page`]: total, seconds_per_page: (now() - start) / done })
    })
    // a document without pages has told nothing so far
    const progress = SHARE_OF_ONE_DOCUMENT * file
    if (state.progress !== progress) report({ progress })
    time_table[`parse${file}_start_time`] = start
    time_table[`parse${file}_end_time`] = now()
    return content
  }

  const names = job.documents.map(({ name }) => name)
  const [left, right] = await readPair(names, read, showLife)
  showLife()
  time_table.process_start_time = now()
  const result = compareDocuments(left, right, job.config, job.idsFrom, showLife)
  showLife()
  storeRenditions(job.documents, [left, right])
  for (const [file, document] of [left, right].entries()) {
    showLife()
    storeDocumentText(job.documents[file].path, document)
  }
  writeResult(job.resultPath, result)
  time_table.process_finished_time = now()
  return { total_diff: result.total_diff, similarity: result.similarity, time_table }
}
