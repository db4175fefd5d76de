import { preloadViewer } from '@viewer/preloadViewer'
import { noop, once } from 'lodash-es'

const awaitIdleTime = () => new Promise((resolve) => requestIdleCallback(resolve))

/** Brings the code of a result's page as soon as the list leaves time for it, so that a click need not wait for it. */
export const loadResultPage = once(() => {
  // a failure is told by the click, which asks again
  load().catch(noop)
})

async function load() {
  await awaitIdleTime()
  await preloadViewer(awaitIdleTime)
  await awaitIdleTime()
  await import('@/results/DiffResult/DiffResult.vue')
}
