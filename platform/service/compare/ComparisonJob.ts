import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { CompareProgress, CompareTimeTable } from '@/session/protocol/CompareRecord'

export interface JobDocument {
  path: string
  /** As uploaded. */
  name: string
}

/** What the queue asks of its worker. */
export interface ComparisonJob {
  documents: [JobDocument, JobDocument]
  config: CompareConfig
  resultPath: string
}

export type JobReport =
  | { kind: 'progress'; progress: CompareProgress }
  | { kind: 'done'; outcome: { total_diff: number; similarity: number; time_table: CompareTimeTable } }
  | { kind: 'failed'; message: string }
