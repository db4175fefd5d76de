import type { CompareProgress } from '@/session/protocol/CompareRecord'

/** What a user is told of a document on which the work failed, ran out of time or ended its process. */
export const UNREADABLE = '文档无法处理，可能已损坏或过于复杂'

/** What the worker can do. A kind's code is loaded when its first job comes; input and outcome travel as JSON. */
export const JOB_KINDS = {
  comparison: async () => (await import('./runComparison')).runComparison,
  conversion: async () => (await import('../conversion/runConversion')).runConversion,
  repeatCheck: async () => (await import('../repeat/runRepeatJob')).runRepeatJob,
  annotation: async () => (await import('../exports/runAnnotation')).runAnnotation,
  revision: async () => (await import('../exports/runRevision')).runRevision,
  differenceTable: async () => (await import('../exports/differenceTable')).differenceTable,
  repeatTable: async () => (await import('../repeat/repeatTables')).repeatTable,
  keyElementTable: async () => (await import('../repeat/repeatTables')).keyElementTable,
  statisticsTable: async () => (await import('../exports/statisticsTable')).statisticsTable,
}

export type JobKind = keyof typeof JOB_KINDS

type Runner<Kind extends JobKind> = Awaited<ReturnType<(typeof JOB_KINDS)[Kind]>>
export type JobInput<Kind extends JobKind> = Parameters<Runner<Kind>>[0]
export type JobOutcome<Kind extends JobKind> = Awaited<ReturnType<Runner<Kind>>>

export type JobReport =
  | { kind: 'progress'; progress: CompareProgress }
  | { kind: 'done'; outcome: JobOutcome<JobKind> }
  /** After a fatal failure the worker, or the PDF engine in it, may be of no further use. */
  | { kind: 'failed'; message: string; isFatal: boolean }
