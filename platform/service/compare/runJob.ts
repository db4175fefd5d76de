import { readFile } from 'node:fs/promises'
import type { CompareProgress } from '@/session/protocol/CompareRecord'
import { writeDurably } from '../storage/writeDurably'
import type { ComparisonJob } from './ComparisonJob'
import { compareDocuments } from './compareDocuments'
import { readPdf } from './readPdf'

/** Reading a document is nearly all of the work, in percent. */
const SHARE_OF_ONE_DOCUMENT = 45

const now = () => Date.now() / 1000

export async function runJob(job: ComparisonJob, onProgress: (progress: CompareProgress) => void) {
  const state: CompareProgress = {}

  async function read(file: 1 | 2) {
    const { path, name } = job.documents[file - 1]
    const start = now()
    const document = await readPdf(await readFile(path), name, (done, total) => {
      const progress = Math.round(SHARE_OF_ONE_DOCUMENT * (file - 1 + done / total))
      // steps of five keep a long document from flooding the lists' streams
      if (done < total && progress < (state.progress ?? 0) + 5) return
      onProgress(
        Object.assign(state, { progress, [`file${file}_page`]: total, seconds_per_page: (now() - start) / done }),
      )
    })
    return { document, start, end: now() }
  }

  const left = await read(1)
  const right = await read(2)
  const result = compareDocuments(left.document, right.document, job.config)
  writeDurably(job.resultPath, result)
  const time_table = {
    parse1_start_time: left.start,
    parse1_end_time: left.end,
    parse2_start_time: right.start,
    parse2_end_time: right.end,
    process_start_time: right.end,
    process_finished_time: now(),
  }
  return { total_diff: result.total_diff, similarity: result.similarity, time_table }
}
