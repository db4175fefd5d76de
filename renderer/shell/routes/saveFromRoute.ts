import type { RouteLocationNormalized } from 'vue-router'
import { store } from '@/store/store'
import { isSignInRoute } from './signInRoute'

const RESULT_ROUTES: readonly unknown[] = [
  'diffResult',
  'pdfDiffResult',
  'HtmlDiffResult',
  'repeatCheckResult',
  'MultiDiffResult',
  'otmDiffResult',
  'hybridRepeatCheck',
]

/** Opened from a result, and left for it again. */
const SIDE_ROUTES: readonly unknown[] = ['RevisionMode', 'ResultCompareSplit']

/** Remembers where the first of several results was entered from: the way back of them all leads there. */
export function saveFromRoute(from: RouteLocationNormalized, to: RouteLocationNormalized): void {
  // whoever loses their session over a result comes back to it by the sign-in page
  const isEntered = ![...RESULT_ROUTES, ...SIDE_ROUTES].includes(from.name) && !isSignInRoute(from)
  if (RESULT_ROUTES.includes(to.name) && isEntered) store.commit('SET_FROM_ROUTE', from)
}
