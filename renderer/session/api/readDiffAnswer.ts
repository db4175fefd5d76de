import type { DiffData } from '../protocol/DiffRecord'
import type { ApiEnvelope } from '../request/types'

export type DiffAnswer = DiffData | ApiEnvelope<DiffData> | null

/** Servers send a comparison's differences bare or in an envelope. Callers always get the envelope. */
export function readDiffAnswer(answer: DiffAnswer): ApiEnvelope<DiffData> {
  if (!answer) return { data: [] }
  return 'data' in answer ? answer : { data: answer }
}
