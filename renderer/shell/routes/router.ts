import { createRouter, createWebHashHistory, createWebHistory, type RouteRecordRaw, type Router } from 'vue-router'
import { env } from '@/base/env'
import { checkShareLink } from '@/session/checkShareLink'
import { commonRoutes } from './commonRoutes'
import { defaultBeforeHook } from './defaultBeforeHook'
import { sambroBeforeHook } from './sambroBeforeHook'
import { sambroRoutes } from './sambroRoutes'

/** Where the route stands in the page's address. */
export function mode(): 'history' | 'hash' {
  return checkShareLink().isShareLink ? 'history' : 'hash'
}

/** The page's router, over the route set that the build names. Creating it already rewrites the address. */
export function createPageRouter(): Router {
  const isSambroSet = env('APP_CUSTOM_ROUTE') === 'sambro'
  const routes = isSambroSet ? firstOfEachName([...sambroRoutes, ...commonRoutes]) : commonRoutes

  if (mode() === 'history') {
    // A share link's address is all that its visitor has: no redirect and no guard may replace it.
    const staying = routes.filter(({ redirect }) => !redirect)
    return withQuietReplace(createRouter({ history: createWebHistory('/'), routes: staying }))
  }
  const router = createRouter({ history: createWebHashHistory(), routes })
  router.beforeEach(isSambroSet ? sambroBeforeHook : defaultBeforeHook)
  return withQuietReplace(router)
}

function firstOfEachName(routes: readonly RouteRecordRaw[]): RouteRecordRaw[] {
  return routes.filter((route) => !route.name || route === routes.find(({ name }) => name === route.name))
}

/** Screens keep their state in the address with `replace` and don't wait for it: it resolves with its failure. */
function withQuietReplace(router: Router): Router {
  const { replace } = router
  router.replace = (to) => replace(to).catch((failure) => failure)
  return router
}
