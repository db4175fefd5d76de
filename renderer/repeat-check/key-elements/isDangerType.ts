import { RECHECK_TYPE_INFO } from '@/session/api/recheckTypes'
import type { RecheckGroup } from '@/store/modules/repeatCheck/RecheckItem'

/** What is suspicious: one tender that names two bidders, or two tenders that name the same one. */
export function isDangerType(kind: RecheckGroup['type'] | undefined, isConsistent = false): boolean {
  return kind === RECHECK_TYPE_INFO.recheckCompanyInfo.key ? !isConsistent : isConsistent
}

export const verdictText = (isConsistent = false) => (isConsistent ? '一致' : '不一致')
