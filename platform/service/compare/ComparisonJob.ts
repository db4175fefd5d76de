import type { CompareConfig } from '@/session/protocol/CompareConfig'

export interface JobDocument {
  path: string
  /** The name under which it was uploaded. */
  name: string
}

/** What the queue asks of its worker. */
export interface ComparisonJob {
  documents: [JobDocument, JobDocument]
  config: CompareConfig
  resultPath: string
  /** No id in the result is lower. */
  idsFrom?: number
}
