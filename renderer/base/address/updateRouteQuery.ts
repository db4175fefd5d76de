import type { LocationQueryRaw, Router } from 'vue-router'

/** The changes whose navigation has not ended yet. */
const underWay = new WeakMap<Router, LocationQueryRaw>()

/**
 * Writes keys into the current route's query (`undefined` removes one) and keeps the others. A navigation takes a
 * while and cancels the one before it, so changes made in quick succession are carried along rather than lost.
 */
export async function updateRouteQuery(router: Router, change: LocationQueryRaw): Promise<void> {
  const changes = { ...underWay.get(router), ...change }
  underWay.set(router, changes)
  try {
    // an older share link has its key in the hash
    const { query, hash } = router.currentRoute.value
    await router.replace({ query: { ...query, ...changes }, hash })
  } finally {
    if (underWay.get(router) === changes) underWay.delete(router)
  }
}
