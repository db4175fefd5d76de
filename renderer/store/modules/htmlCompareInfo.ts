/*
 * Holds the state fields and mutations for a comparison's record, for modules to spread into their
 * own. One answer fills both fields: the record as received, and the files by id derived from it.
 */
import type { CompareInfo } from '@/session/protocol/CompareInfo'
import type { CompareId } from '@/session/protocol/DiffRecord'
import { fieldSetter } from '../fieldAccess'
import type { ModuleContext } from '../ModuleContext'
import type { OrEmpty } from '../OrEmpty'
import { type FilesInfo, getFilesInfo } from './getFilesInfo'

// Results with a document rendered as HTML keep the whole record of their comparison.

type HtmlCompareDetail = CompareInfo & { id: CompareId }

export interface HtmlCompareInfoState {
  compareDetail: OrEmpty<HtmlCompareDetail>
  filesInfo: FilesInfo
}

const set = fieldSetter<HtmlCompareInfoState>()

export const htmlCompareInfoMutations = { SET_COMPARE_DETAIL: set('compareDetail'), SET_FILES_INFO: set('filesInfo') }

export function updateCompareInfo(
  { commit }: ModuleContext<HtmlCompareInfoState, typeof htmlCompareInfoMutations>,
  { compareId, data }: { compareId: CompareId; data: CompareInfo },
): void {
  // The fallback applies only when the record's id is null or undefined. Opened as "c0ffee", a
  // record with id 12 is stored under 12.
  commit('SET_COMPARE_DETAIL', { ...data, id: data.id ?? compareId })
  commit('SET_FILES_INFO', getFilesInfo(data))
}
