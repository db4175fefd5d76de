import { readFile } from 'node:fs/promises'
import type { CompareProgress, CompareTimeTable } from '@/session/protocol/CompareRecord'
import type { ComparisonJob } from '../compare/ComparisonJob'
import { compareDocuments } from '../compare/compareDocuments'
import { type Reader, readPair } from '../office/readPair'
import { storeRenditions } from '../office/storeRenditions'
import { writeResult } from '../storage/resultFiles'
import { storeDocumentText } from '../text/storeDocumentText'

/**
 * A long document that is slow to read, or has many pictures, is reported at least this often, in seconds: the queue ends
 * what is silent.
 */
const REPORT_INTERVAL = 20

/** Reading a document is nearly all of the work, in percent. */
const SHARE_OF_ONE_DOCUMENT = 45

const now = () => Date.now() / 1000

export async function runComparison(job: ComparisonJob, onProgress: (progress: CompareProgress) => void) {
  const state: CompareProgress = {}
  const time_table: CompareTimeTable = {}
  let reported = 0

  async function read<Content>(file: 1 | 2, reader: Reader<Content>) {
    const { path, name } = job.documents[file - 1]
    const start = now()
    reported = start
    const content = await reader(await readFile(path), name, (done, total) => {
      const progress = Math.round(SHARE_OF_ONE_DOCUMENT * (file - 1 + done / total))
      // steps of five keep a long document from flooding the lists' streams
      const isStep = done === total || progress >= (state.progress ?? 0) + 5
      if (!isStep && now() - reported < REPORT_INTERVAL) return
      reported = now()
      onProgress(
        Object.assign(state, { progress, [`file${file}_page`]: total, seconds_per_page: (now() - start) / done }),
      )
    })
    // a document without pages has told nothing so far
    const progress = SHARE_OF_ONE_DOCUMENT * file
    if (state.progress !== progress) onProgress(Object.assign(state, { progress }))
    time_table[`parse${file}_start_time`] = start
    time_table[`parse${file}_end_time`] = now()
    return content
  }

  const [left, right] = await readPair(
    job.documents.map(({ name }) => name),
    read,
    () => {
      if (now() - reported < REPORT_INTERVAL) return
      reported = now()
      onProgress(state)
    },
  )
  time_table.process_start_time = now()
  const result = compareDocuments(left, right, job.config, job.idsFrom)
  storeRenditions(job.documents, [left, right])
  storeDocumentText(job.documents[0].path, left)
  storeDocumentText(job.documents[1].path, right)
  writeResult(job.resultPath, result)
  time_table.process_finished_time = now()
  return { total_diff: result.total_diff, similarity: result.similarity, time_table }
}
