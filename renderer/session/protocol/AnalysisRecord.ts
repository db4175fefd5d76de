import type { PageRectMap } from './DiffRecord'

/** One finding of the checks of the main document, as the server sends it. */
export interface AnalysisRecord {
  analys_id?: number
  task_type: string
  reason?: string
  /** The checking source. */
  from?: string
  code?: number
  /** By bare page number. */
  outlines?: PageRectMap | null
  /** The checked text; the offending span runs from `start` up to `end`. */
  text?: string
  start?: number
  end?: number
}
