import type { RouteLocationNamedRaw } from 'vue-router'
import type { SimilarityCompare } from '@/session/api/similarity'
import { store } from '@/store/store'

/** The address of a pair's result: the page for a workbook against a PDF, or the one for two PDFs. */
export function pairRoute(
  { id, uuid }: Pick<SimilarityCompare, 'id' | 'uuid'>,
  { isHybrid, containerId }: { isHybrid: boolean; containerId?: number | string },
): RouteLocationNamedRaw {
  const params = { id: store.state.config.show_real_cmp_id ? id : uuid }
  if (isHybrid) return { name: 'hybridRepeatCheck', params }
  return { name: 'repeatCheckResult', params, query: containerId ? { containerId } : {} }
}
