import type { ChildProcess } from 'node:child_process'
import { minBy } from 'lodash-es'
import type { CompareProgress } from '@/session/protocol/CompareRecord'
import type { JobInput, JobKind, JobOutcome, JobReport } from './jobKinds'
import { startWorker } from './startWorker'

/** A job that reports nothing for this long, in milliseconds, has hung on a hostile document. */
const SILENCE_LIMIT = 120_000

/** One piece of work for the worker, and how its area hears of it. */
export interface Job<Kind extends JobKind = JobKind> {
  kind: Kind
  /** The record that it works for. */
  subject: object
  /** Its place in the queue, from `nextTicket`: the lowest goes first. */
  ticket: number
  /** Marks the record as running, so that its source no longer offers it. */
  start(): JobInput<Kind>
  progress?(progress: CompareProgress): void
  done(outcome: JobOutcome<Kind>): void
  /** `message` is in a user's words. */
  failed(message: string): void
}

/** Offers the one of an area's waiting jobs that should run first. */
export type JobSource = () => Job | undefined

/**
 * The service's one queue. It runs jobs one after the other, in a process of their own that may crash without harm.
 * It keeps none itself: they wait as the areas' stored records, and so outlast a restart.
 */
export class JobQueue {
  readonly #sources: JobSource[] = []
  #worker?: ChildProcess
  #running?: Job
  #watchdog?: NodeJS.Timeout
  #lastTicket = 0
  #isOpen = false

  constructor(private readonly workerBundle?: string) {}

  addSource(source: JobSource): void {
    this.#sources.push(source)
  }

  /** A place in the queue behind all that were given so far, also before the service was last started. */
  nextTicket(): number {
    this.#lastTicket = Math.max(Date.now(), this.#lastTicket + 1)
    return this.#lastTicket
  }

  start(): void {
    this.#isOpen = true
    this.wake()
  }

  stop(): void {
    this.#isOpen = false
    this.#endWorker()
    this.#release()
  }

  /** To be called when a job has begun to wait. */
  wake(): void {
    if (this.#running || !this.#isOpen) return
    const job = minBy(
      this.#sources.flatMap((source) => source() ?? []),
      'ticket',
    )
    if (!job) return
    this.#running = job
    const input = job.start()
    this.#worker ??= this.#startWorker()
    this.#worker.send({ kind: job.kind, input })
    this.#watchdog = setTimeout(() => this.#crashed('比对超时'), SILENCE_LIMIT)
  }

  /** Ends this record's job without a word, if it is the running one. */
  abandon(subject: object): void {
    if (this.#running?.subject !== subject) return
    this.#endWorker()
    this.#release()
    // the next job does not start at once: a folder that is being removed still has waiting pairs
    queueMicrotask(() => this.wake())
  }

  #startWorker() {
    const worker = startWorker(this.workerBundle)
    const crashed = () => worker === this.#worker && this.#crashed('比对进程意外结束')
    return worker
      .on('message', (report: JobReport) => worker === this.#worker && this.#take(report))
      .on('error', crashed)
      .on('exit', crashed)
  }

  #take(report: JobReport) {
    this.#watchdog?.refresh()
    if (report.kind === 'progress') this.#running?.progress?.(report.progress)
    else if (report.kind === 'done') this.#finish((job) => job.done(report.outcome))
    else if (report.isFatal) this.#crashed(report.message)
    else this.#finish((job) => job.failed(report.message))
  }

  #crashed(message: string) {
    this.#endWorker()
    this.#finish((job) => job.failed(message))
  }

  #finish(tell: (job: Job) => void) {
    const job = this.#running
    if (!job) return
    this.#release()
    tell(job)
    this.wake()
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
