// The process in which comparisons run. It lives as long as the service that started it.
import type { ComparisonJob, JobReport } from './ComparisonJob'
import { runJob } from './runJob'

const report = (message: JobReport) => process.send?.(message)

process.on('disconnect', () => process.exit())
process.on('message', async (job: ComparisonJob) => {
  try {
    report({ kind: 'done', outcome: await runJob(job, (progress) => report({ kind: 'progress', progress })) })
  } catch (error) {
    report({ kind: 'failed', message: error instanceof Error ? error.message : String(error) })
  }
})
