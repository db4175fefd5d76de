/*
 * Takes queued comparisons from the store one at a time, sends each to a forked worker and writes
 * the outcome back. `#running` is the lock: `#next` does nothing while it is set, so whatever ends
 * a run must release it before calling `#next`. The worker is kept for the next job and replaced
 * after a crash, a timeout or an abandoned run.
 */
import { type ChildProcess, fork } from 'node:child_process'
import { ROOT } from '@scripts/paths'
import type { ComparisonJob, JobReport } from './compare/ComparisonJob'
import type { ComparisonStore } from './storage/ComparisonStore'
import { nowInSeconds, Status, type StoredComparison } from './storage/StoredComparison'

/** A comparison that reports nothing for this long, in milliseconds, has hung on a hostile document. */
const SILENCE_LIMIT = 120_000

/**
 * Spread over a record that is queued again, these explicit undefined values overwrite the results
 * of its earlier run.
 */
const FORGOTTEN_OUTCOME = {
  progress_data: undefined,
  total_diff: undefined,
  similarity: undefined,
  err_msg: undefined,
  finished_utc: undefined,
  time_table: undefined,
  ignoredDiffs: undefined,
}

/** Runs the waiting comparisons one after the other, in a process of their own that may crash without harm. */
export class ComparisonQueue {
  #worker?: ChildProcess
  #running?: StoredComparison
  #watchdog?: NodeJS.Timeout
  #stopped = false

  constructor(
    private readonly store: ComparisonStore,
    private readonly log: (line: string) => void,
  ) {
    // A comparison that vanishes from the store during its run has nowhere to put a result, so its
    // worker is killed and the next one starts.
    store.onChange(() => {
      if (this.#running && !store.find(this.#running.id)) this.#abandon()
    })
  }

  /** Takes up what was waiting or running when the service last ended. */
  resume(): void {
    // No worker survives from the last run of the service, and `#next` looks for QUEUED alone. A
    // record left at COMPARING would wait forever.
    for (const comparison of this.store.all()) {
      if (comparison.status === Status.COMPARING) this.store.update(comparison, { status: Status.QUEUED })
    }
    this.#next()
  }

  add(comparison: StoredComparison, changes: Partial<StoredComparison>): void {
    // The order counts: `changes` may set a field that was just cleared, but cannot override the
    // status.
    this.store.update(comparison, { ...FORGOTTEN_OUTCOME, ...changes, status: Status.QUEUED })
    // The worker is still busy with the old settings. Killing it keeps its report from being taken
    // for the new run's.
    if (this.#running === comparison) this.#abandon()
    else this.#next()
  }

  stop(): void {
    // Set first, because `#abandon` ends in `#next`, which would otherwise start another
    // comparison. The interrupted one keeps its status COMPARING, which `resume` turns back into
    // QUEUED.
    this.#stopped = true
    this.#abandon()
  }

  #next() {
    if (this.#running || this.#stopped) return
    const comparison = this.store.all().find(({ status }) => status === Status.QUEUED)
    if (!comparison) return
    this.#running = comparison
    this.store.update(comparison, { status: Status.COMPARING, progress_data: { progress: 0 } })
    const document = (file: 1 | 2) => ({
      path: this.store.filePath(comparison, file),
      name: comparison[`name${file}`] ?? '',
    })
    const job: ComparisonJob = {
      documents: [document(1), document(2)],
      config: comparison.config,
      resultPath: this.store.resultPath(comparison),
    }
    this.#worker ??= this.#startWorker()
    this.#worker.send(job)
    this.#watchdog = setTimeout(() => this.#crashed('比对超时'), SILENCE_LIMIT)
  }

  #startWorker() {
    const worker = fork(new URL('./compare/worker.ts', import.meta.url), { cwd: ROOT, execArgv: ['--import', 'tsx'] })
    // A killed worker's exit event arrives after `#worker` was cleared or replaced. Without the
    // comparison it would fail the job that runs by then.
    const crashed = () => worker === this.#worker && this.#crashed('比对进程意外结束')
    return worker
      .on('message', (report: JobReport) => worker === this.#worker && this.#take(report))
      .on('error', crashed)
      .on('exit', crashed)
  }

  #take(report: JobReport) {
    // Any report restarts the full 120 seconds, so a long comparison may go on as long as it keeps
    // reporting.
    this.#watchdog?.refresh()
    if (report.kind === 'done') this.#finish({ ...report.outcome, status: Status.DONE })
    else if (report.kind === 'failed') this.#finish({ status: Status.FAILED, err_msg: report.message })
    else if (this.#running) this.store.announce(this.#running, { progress_data: report.progress })
  }

  #crashed(message: string) {
    this.#endWorker()
    this.#finish({ status: Status.FAILED, err_msg: message })
  }

  #finish(outcome: Partial<StoredComparison>) {
    const comparison = this.#running
    if (!comparison) return
    // Released before the update and before `#next`, which would return at once if `#running` were
    // still set.
    this.#release()
    this.store.update(comparison, { ...outcome, progress_data: undefined, finished_utc: nowInSeconds() })
    this.log(`Comparison ${comparison.id}: ${outcome.err_msg ?? `${outcome.total_diff} differences`}`)
    this.#next()
  }

  #abandon() {
    this.#endWorker()
    this.#release()
    this.#next()
  }

  #release() {
    clearTimeout(this.#watchdog)
    this.#running = undefined
  }

  #endWorker() {
    this.#worker?.kill('SIGKILL')
    this.#worker = undefined
  }
}
