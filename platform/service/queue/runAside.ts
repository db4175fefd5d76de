import { ApiError } from '../base/ApiError'
import { type JobInput, type JobKind, type JobReport, UNREADABLE } from './jobKinds'
import { startWorker } from './startWorker'

/** How long the job may take, in milliseconds. Writing into the largest honest documents takes a tenth of it. */
const TIME_LIMIT = 60_000

/**
 * Runs a job at once, in a process of its own that ends with `lifetime`: what a user waits for must not stand in the
 * queue behind whole comparisons, and a hostile document must not hold up the service.
 */
export async function runAside<Kind extends JobKind>(
  kind: Kind,
  input: JobInput<Kind>,
  { workerBundle, lifetime }: { workerBundle?: string; lifetime: AbortSignal },
): Promise<void> {
  const limit = AbortSignal.timeout(TIME_LIMIT)
  const worker = startWorker(workerBundle, AbortSignal.any([lifetime, limit]))
  try {
    await new Promise<void>((resolve, reject) => {
      worker.on('message', (report: JobReport) => {
        if (report.kind === 'done') resolve()
        else if (report.kind === 'failed') reject(new ApiError(409, report.message))
      })
      // ended by the limit, by the document or by the system
      worker.on('error', reject).on('exit', () => reject(new ApiError(409, UNREADABLE)))
      worker.send({ kind, input })
    })
  } catch (error) {
    throw limit.aborted ? new ApiError(409, UNREADABLE) : error
  } finally {
    worker.kill('SIGKILL')
  }
}
