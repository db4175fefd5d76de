import type { DocumentLoadingTask } from '../library/DocumentLoadingTask'
import type { TormelTransport } from '../TormelTransport'

export type PrefetchTransport = Pick<TormelTransport, 'appOptions' | 'prefetchPageData'>
export type PrefetchTask = Pick<DocumentLoadingTask, 'source' | 'prefetchPageData'>

export class PrefetchStrategyBase {
  loadingTask: PrefetchTask | null = null

  constructor(readonly pdfiumTransport: PrefetchTransport) {}

  setLoadingTask(task: PrefetchTask) {
    this.loadingTask = task
  }
}
