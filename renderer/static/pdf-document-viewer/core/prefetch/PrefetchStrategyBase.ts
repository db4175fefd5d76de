import type { DocumentLoadingTask } from '../library/DocumentLoadingTask'
import type { TormelTransport } from '../TormelTransport'

/** Values of the option `prefetchStrategy`. */
export const PrefetchStrategy = { DISABLE: 0, USE_JSON: 1 } as const

export type PrefetchTransport = Pick<TormelTransport, 'appOptions' | 'prefetchPageData'>
export type PrefetchTask = Pick<DocumentLoadingTask, 'source' | 'prefetchPageData'>

export class PrefetchStrategyBase {
  loadingTask: PrefetchTask | null = null

  constructor(readonly pdfiumTransport: PrefetchTransport) {}

  setLoadingTask(task: PrefetchTask) {
    this.loadingTask = task
  }
}
