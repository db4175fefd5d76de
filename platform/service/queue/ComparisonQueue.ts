import { groupBy, min, sortBy } from 'lodash-es'
import type { ComparisonJob } from '../compare/ComparisonJob'
import { describeRepeatJob } from '../repeat/describeRepeatJob'
import type { ComparisonStore } from '../storage/ComparisonStore'
import type { RecordStore } from '../storage/RecordStore'
import type { StoredCompany } from '../storage/StoredCompany'
import { isProject, NO_PARENT, nowInSeconds, Status, type StoredComparison } from '../storage/StoredComparison'
import type { Job, JobQueue } from './JobQueue'

export const FORGOTTEN_OUTCOME = {
  progress_data: undefined,
  total_diff: undefined,
  similarity: undefined,
  err_msg: undefined,
  finished_utc: undefined,
  time_table: undefined,
  file1_page_count: undefined,
  file2_page_count: undefined,
  ignoredDiffs: undefined,
  wrongDiffs: undefined,
  deletedFindings: undefined,
}

/** How many ids each run of a comparison has to itself: more than any result needs. */
const IDS_OF_A_RUN = 1_000_000

/** One place in the queue: a single comparison, or a folder or a repeat check's project with those of its pairs that wait. */
export interface QueueItem {
  /** The id of the comparison, the folder or the project. */
  id: number
  ticket: number
  pairs: StoredComparison[]
}

/** The comparisons' share of the queue: which of them wait, in what order, and what becomes of them. */
export class ComparisonQueue {
  /** Takes up what was running when the service last ended. */
  constructor(
    private readonly jobs: JobQueue,
    private readonly store: ComparisonStore,
    private readonly companies: RecordStore<StoredCompany>,
    private readonly log: (line: string) => void,
  ) {
    for (const comparison of store.all()) {
      if (comparison.status === Status.COMPARING) store.announce(comparison, { status: Status.QUEUED, ticket: 0 })
    }
    store.beforeRemoval((comparison) => jobs.abandon(comparison))
    store.onChange((changed) => {
      if (changed.status !== Status.COMPARING) jobs.abandon(changed)
    })
    jobs.addSource(() => {
      const first = this.waiting().at(0)
      return first && this.#jobFor(first.pairs[0], first.ticket)
    })
  }

  /** Queues a comparison. One that is running starts anew. */
  add(comparison: StoredComparison, changes: Partial<StoredComparison>): void {
    const { ticket, idsFrom = 0 } = comparison
    this.store.update(comparison, {
      ...FORGOTTEN_OUTCOME,
      ...changes,
      // whatever has a ticket has been in the queue before
      idsFrom: ticket === undefined ? undefined : idsFrom + IDS_OF_A_RUN,
      status: Status.QUEUED,
      ticket: this.jobs.nextTicket(),
    })
    this.jobs.wake()
  }

  /** All that waits, the next one first. */
  waiting(): QueueItem[] {
    const queued = this.store.all().filter(({ status }) => status === Status.QUEUED)
    const byItem = groupBy(queued, ({ id, parent }) => (parent === NO_PARENT ? id : parent))
    const items = Object.entries(byItem).map(([id, pairs]) => ({
      id: Number(id),
      ticket: min(pairs.map(({ ticket }) => ticket)) ?? 0,
      pairs,
    }))
    return sortBy(items, 'ticket', 'id')
  }

  /** Puts these items first, in this order. The others stay behind them; an id that does not wait is ignored. */
  reorder(ids: readonly number[]): void {
    const items = this.waiting()
    const named = [...new Set(ids)].flatMap((id) => items.find((item) => item.id === id) ?? [])
    for (const [place, { pairs }] of named.entries()) {
      const ticket = items[0].ticket - named.length + place
      for (const pair of pairs) this.store.update(pair, { ticket })
    }
  }

  #jobFor(comparison: StoredComparison, ticket: number): Job<'comparison' | 'repeatCheck'> {
    const { store } = this
    const project = store.find(comparison.parent)
    const document = (file: 1 | 2) => ({
      path: store.filePath(comparison, file),
      name: comparison[`name${file}`] ?? '',
    })
    return {
      kind: isProject(project) ? 'repeatCheck' : 'comparison',
      subject: comparison,
      ticket,
      start: () => {
        // told, but not written to the disk: after a restart the comparison waits again
        store.announce(comparison, { status: Status.COMPARING, progress_data: { progress: 0 } })
        const job: ComparisonJob = {
          documents: [document(1), document(2)],
          config: comparison.config,
          resultPath: store.resultPath(comparison),
          idsFrom: comparison.idsFrom,
        }
        if (!isProject(project)) return job
        const isLast = !store.pairsOf(project.id).some(({ status }) => status === Status.QUEUED)
        const companies = this.companies.all().filter(({ uid }) => uid === project.uid)
        return describeRepeatJob(job, { ...project.repeatCheck, id: project.id }, { companies, isLast })
      },
      progress: (progress_data) => store.announce(comparison, { progress_data }),
      done: (outcome) => this.#finish(comparison, { ...outcome, status: Status.DONE }),
      failed: (err_msg) => this.#finish(comparison, { status: Status.FAILED, err_msg }),
    }
  }

  #finish(comparison: StoredComparison, outcome: Partial<StoredComparison>) {
    const { file1_page: file1_page_count, file2_page: file2_page_count } = comparison.progress_data ?? {}
    this.store.settle(comparison, {
      file1_page_count,
      file2_page_count,
      ...outcome,
      progress_data: undefined,
      finished_utc: nowInSeconds(),
    })
    this.log(`Comparison ${comparison.id}: ${outcome.err_msg ?? `${outcome.total_diff} differences`}`)
  }
}
