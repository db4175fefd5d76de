import { askToConfirm } from '@/base/notices/askToConfirm'
import { type CorrelationKey, deleteCorrelation } from '@/session/api/similarity'
import { reportOutcome } from '@/session/errors/reportOutcome'
import type { CompareId } from '@/session/protocol/DiffRecord'
import type { RecheckItem } from '@/store/modules/repeatCheck/RecheckItem'
import { store } from '@/store/store'

/** The server knows a finding by the side that its document was uploaded on. */
function keyOf({ index, seat }: RecheckItem, reverse?: boolean): CorrelationKey {
  if (!seat) return { index, type: 'correlations' }
  return { index, type: 'recheck_relations', side: (seat === 'left') === !reverse ? 'left' : 'right' }
}

/** Asks, then deletes a finding on the server and in the lists. */
export async function deleteRecheckItem(
  item: RecheckItem,
  { compareId, reverse }: { compareId: CompareId; reverse?: boolean },
) {
  if (!(await askToConfirm('确定删除该条数据？', '提示'))) return
  if (!(await reportOutcome(deleteCorrelation(compareId, keyOf(item, reverse)), '删除成功'))) return
  // The page may show another pair by now, in which this number means another finding.
  if (store.state.pdfDiffResultModule.compareDetail.id === compareId)
    store.dispatch('repeatCheckModule/refreshRecheckDataByDeleteInfo', item)
}
