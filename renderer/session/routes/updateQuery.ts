import type { LocationQueryRaw, Router } from 'vue-router'

/** The query of a replacement that is still passing the guards, and so is not in the current route yet. */
const underWay = new WeakMap<Router, LocationQueryRaw>()

/** Stays on the route and gives it this query alone. */
export async function replaceQuery(router: Router, query: LocationQueryRaw): Promise<void> {
  underWay.set(router, query)
  try {
    await router.replace({ query })
  } finally {
    if (underWay.get(router) === query) underWay.delete(router)
  }
}

/** Writes some keys of the query and keeps the others, also those that somebody wrote a moment ago. */
export function updateQuery(router: Router, changes: LocationQueryRaw): Promise<void> {
  return replaceQuery(router, { ...(underWay.get(router) ?? router.currentRoute.value.query), ...changes })
}
