import { t } from '@/base/i18n'
import { isRecord } from '@/base/values/isRecord'
import { type DiffData, type DiffListElement, isDiffRecord } from '../protocol/DiffRecord'
import type { ApiEnvelope } from '../request/types'

/** What a server may say of a comparison's differences. One that found none may leave the list out. */
type SentDiffData = DiffListElement[] | Partial<Exclude<DiffData, DiffListElement[]>> | null

export type DiffAnswer = SentDiffData | ApiEnvelope<SentDiffData>

/**
 * Servers send a comparison's differences bare or in an envelope. Callers always get the envelope.
 * Throws at an answer without the differences: taken for an empty list, it would say that the documents agree.
 */
export function readDiffAnswer(answer: DiffAnswer): ApiEnvelope<DiffData> {
  const sent = isEnvelope(answer) ? answer.data : answer
  if (Array.isArray(sent)) return { data: sent }
  const result = sent?.result ?? (sent?.total_diff === 0 ? [] : undefined)
  const isWhole = Array.isArray(result) && (!sent?.total_diff || result.some(isDiffRecord))
  if (!isWhole) throw new Error(t('未收到差异数据'))
  return { data: { ...sent, result } }
}

function isEnvelope(answer: DiffAnswer): answer is ApiEnvelope<SentDiffData> {
  return isRecord(answer) && 'data' in answer
}
