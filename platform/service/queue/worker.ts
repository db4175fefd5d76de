// The process in which jobs run. It lives as long as the service that started it.
import { DISK_FULL, isDiskFull } from '../base/diskFull'
import { Refusal } from '../documents/Refusal'
import { JOB_KINDS, type JobKind, type JobReport, UNREADABLE } from './jobKinds'

const report = (message: JobReport) => process.send?.(message)

// a report that cannot be sent means the same as a disconnection: the service is gone
process.on('disconnect', () => process.exit()).on('error', () => process.exit())
// `Job` has made sure that the input is its kind's
process.on('message', async ({ kind, input }: { kind: JobKind; input: never }) => {
  try {
    const run = await JOB_KINDS[kind]()
    report({ kind: 'done', outcome: await run(input, (progress) => report({ kind: 'progress', progress })) })
  } catch (error) {
    if (error instanceof Refusal) return report({ kind: 'failed', message: error.message, isFatal: false })
    if (isDiskFull(error)) return report({ kind: 'failed', message: DISK_FULL, isFatal: true })
    console.error(error)
    report({ kind: 'failed', message: UNREADABLE, isFatal: true })
  }
})
