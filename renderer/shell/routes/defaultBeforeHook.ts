import type { RouteLocationNormalized } from 'vue-router'
import { store } from '@/store/store'
import { checkRoutePermission } from './checkRoutePermission'
import { saveFromRoute } from './saveFromRoute'

/** The guard of the common route set. It leaves sending people to sign-in to the server's 401 answers. */
export async function defaultBeforeHook(to: RouteLocationNormalized, from: RouteLocationNormalized) {
  if (store.state.isLogin && to.name === 'login') return '/'
  saveFromRoute(from, to)
  return checkRoutePermission(from, to)
}
