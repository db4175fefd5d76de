/*
 * Flattens the correlations and both sides' relations into one list, has it formatted in one pass,
 * and then sorts the items by kind and by cmp_type. The groups hold the same item objects, so one
 * item can sit both in the group of its kind and in the group of all kinds.
 */
import { RECHECK_CMP_TYPE, RECHECK_TYPE_INFO } from '@/session/api/recheckTypes'
import type { Side } from '@/session/protocol/DiffRecord'
import type { RecheckAnswer, RecheckFinding } from '@/session/protocol/RecheckFinding'
import { type DiffBox, formatDiffData } from '@/store/formatDiff'
import type { RecheckGroup } from './RecheckItem'

const INCONSISTENT: readonly number[] = [RECHECK_CMP_TYPE.CONFLICT, RECHECK_CMP_TYPE.UN_MATCH]

/** One group per kind of finding, then the group of all of them. */
export function groupRecheckFindings(
  { correlations, recheck_relations: relations }: RecheckAnswer,
  leftFileId: DiffBox['fileId'],
  rightFileId: DiffBox['fileId'],
): RecheckGroup[] {
  const records = [
    ...toRecords(correlations),
    ...toRecords(relations?.left, 'left'),
    ...toRecords(relations?.right, 'right'),
  ]
  const items = formatDiffData(records, leftFileId, rightFileId)

  // The order of RECHECK_TYPE_INFO is the order of the groups. An item whose cmp_type passes
  // neither filter, or whose kind no entry lists, ends up in no list.
  return Object.values(RECHECK_TYPE_INFO).map(({ key, title }) => {
    const kinds: readonly string[] = typeof key === 'string' ? [key] : key
    const members = items.filter(({ customType }) => kinds.includes(customType))
    const consistent = members.filter(({ cmp_type }) => cmp_type === RECHECK_CMP_TYPE.EQUAL)
    const inconsistent = members.filter(({ cmp_type }) => INCONSISTENT.includes(cmp_type))
    return { data: { consistent, inconsistent }, title, type: key }
  })
}

/**
 * A null or absent list gives no records. Findings with index 0 and no id become "left-0" and
 * "right-0", so they stay apart.
 */
function toRecords(findings: readonly RecheckFinding[] | null | undefined, seat?: Side) {
  return (findings ?? []).map((finding) => ({
    ...finding,
    ...(seat && { seat }),
    // An index is unique only within the list that it came in.
    id: finding.id ?? `${seat ?? 'correlation'}-${finding.index}`,
    left_box: finding.left_boxes,
    right_box: finding.right_boxes,
    customType: finding.type,
    type: 'recheck',
  }))
}
