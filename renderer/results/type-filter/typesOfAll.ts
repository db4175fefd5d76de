import { EXTRA_DIFF_TYPE, EXTRA_DIFF_TYPE_LIST, HEADER_FOOTER_TYPES } from '@/store/differenceTypes'
import type { DiffTypeGroup } from '@/store/formatDiff'
import { listTypes } from '@/store/modules/typeList'

/** What "all differences" lets through. Headers and footers are among that only where nothing else differs. */
export function typesOfAll(groups: readonly DiffTypeGroup[]): string[] {
  const ordinary = listTypes(groups, EXTRA_DIFF_TYPE_LIST)
  const differ = (types: readonly string[]) => groups.some(({ type, data }) => types.includes(type) && data.length > 0)
  if (differ(ordinary) || !differ(HEADER_FOOTER_TYPES)) return ordinary
  return listTypes(groups, [...ordinary, EXTRA_DIFF_TYPE.EQUAL])
}
