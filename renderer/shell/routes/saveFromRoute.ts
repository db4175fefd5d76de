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
  if (RESULT_ROUTES.includes(to.name) && from.name !== to.name) store.commit('SET_FROM_ROUTE', from)
}
