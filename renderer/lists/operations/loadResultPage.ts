import { noop, once } from 'lodash-es'

/** Brings the code of a result's page as soon as the list leaves time for it, so that a click need not wait for it. */
export const loadResultPage = once(() => {
  // a failure is told by the click, which asks again
  requestIdleCallback(() => import('@/results/DiffResult/DiffResult.vue').catch(noop))
})
