// The process in which comparisons run. It lives as long as the service that started it.
import type { ComparisonJob, JobReport } from './ComparisonJob'
import { runJob } from './runJob'

const report = (message: JobReport) => process.send?.(message)

// a report that cannot be sent means the same as a disconnection: the service is gone
process.on('disconnect', () => process.exit()).on('error', () => process.exit())
process.on('message', async (job: ComparisonJob) => {
  try {
    report({ kind: 'done', outcome: await runJob(job, (progress) => report({ kind: 'progress', progress })) })
  } catch (error) {
    report({ kind: 'failed', message: error instanceof Error ? error.message : String(error) })
  }
})
