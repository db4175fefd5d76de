import type { RouteLocationNamedRaw } from 'vue-router'
import type { SimilarityCompare } from '@/session/api/similarity'
import { featurePerimeter } from '@/session/perimeters'
import { store } from '@/store/store'

/**
 * The address of a pair's result: the page for a workbook against a PDF, or the one for two PDFs. Most editions have only
 * the second, which shows a workbook as the PDF that the server makes of it.
 */
export function pairRoute(
  { id, uuid }: Pick<SimilarityCompare, 'id' | 'uuid'>,
  { isHybrid, containerId }: { isHybrid: boolean; containerId?: number | string },
): RouteLocationNamedRaw {
  const params = { id: store.state.config.show_real_cmp_id ? id : uuid }
  if (isHybrid && featurePerimeter.enableHybridRepeatCheck()) return { name: 'hybridRepeatCheck', params }
  return { name: 'repeatCheckResult', params, query: containerId ? { containerId } : {} }
}
