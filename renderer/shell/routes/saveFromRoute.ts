import type { RouteLocationNormalized } from 'vue-router'
import { store } from '@/store/store'

const RESULT_ROUTES: readonly unknown[] = [
  'diffResult',
  'pdfDiffResult',
  'HtmlDiffResult',
  'repeatCheckResult',
  'MultiDiffResult',
  'otmDiffResult',
  'hybridRepeatCheck',
]

/** Remembers where a result page was entered from, for its way back. */
export function saveFromRoute(from: RouteLocationNormalized, to: RouteLocationNormalized): void {
  // the revision document is opened from a result page, and leads back to it
  const isEntered = from.name !== to.name && from.name !== 'RevisionMode'
  if (RESULT_ROUTES.includes(to.name) && isEntered) store.commit('SET_FROM_ROUTE', from)
}
