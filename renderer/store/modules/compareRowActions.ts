/*
 * Supplies state, mutation and action pieces for store modules that show lists of comparisons.
 * Apart from the expanded rows, the actions commit nothing: they pass their payload to the API and
 * return its result to the dispatcher.
 */
import { deleteCompareItem, reAnalysis } from '@/session/api/compares'
import { downloadFile, exportDiffResult } from '@/session/api/files'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { Id } from '@/session/request/types'
import { fieldSetter } from '../fieldAccess'
import type { ModuleContext } from '../ModuleContext'

// What the lists of comparisons have in common.

export interface ExpandedRowsState {
  /** The ids of the expanded rows. */
  expandRowKeys: number[]
}

export const expandedRowsMutations = { SET_EXPAND_ROW_KEYS: fieldSetter<ExpandedRowsState>()('expandRowKeys') }

interface ReAnalysisRequest {
  id: Id
  data: { config: CompareConfig }
  params?: { force_ocr?: 0 | 1 }
}

/** The actions of every list, that of repeat checks included. */
export const listActions = {
  // Inside the arrow function the name means the imported function, not this property, so the
  // action does not call itself.
  downloadFile: (_: unknown, { fileId, params }: { fileId: Id; params: { cmp_id: Id } }) =>
    downloadFile(fileId, params),
  reAnalysis: (_: unknown, { id, data, params }: ReAnalysisRequest) => reAnalysis(id, data, params),
  // Replaces the whole list of ids, and needs `expandedRowsMutations` in the same module.
  setExpandRowKeys: ({ commit }: ModuleContext<ExpandedRowsState, typeof expandedRowsMutations>, ids: number[]) =>
    commit('SET_EXPAND_ROW_KEYS', ids),
}

export const compareRowActions = {
  ...listActions,
  // The state is not touched: an expanded row's id stays in `expandRowKeys` after its removal.
  removeCompareItem: (_: unknown, id: Id) => deleteCompareItem(id),
  exportDiffResult: (_: unknown, id: Id) => exportDiffResult(id),
}
