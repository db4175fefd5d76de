import type { RecheckAnswer } from '@/session/protocol/RecheckFinding'
import { swapSideFields } from '@/store/formatDiff/reverse'

/** The findings when the documents trade places. Those within one document move over as they are. */
export function reverseRecheckAnswer(answer: RecheckAnswer): RecheckAnswer {
  const reversed = structuredClone(answer)
  for (const finding of reversed.correlations ?? []) swapSideFields(finding)
  if (reversed.recheck_relations) swapSideFields(reversed.recheck_relations)
  return reversed
}
