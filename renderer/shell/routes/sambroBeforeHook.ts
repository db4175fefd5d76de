import { type RouteLocationNormalized, START_LOCATION } from 'vue-router'
import { desktopClient } from '@/session/desktopClient'
import { isDesktop } from '@/session/isDesktop'
import { redirectLogin } from '@/session/signIn/redirect'
import { store } from '@/store/store'
import { checkRoutePermission } from './checkRoutePermission'
import { saveFromRoute } from './saveFromRoute'
import { isSignInRoute } from './signInRoute'

/** The guard of the public edition's route set. */
export async function sambroBeforeHook(to: RouteLocationNormalized, from: RouteLocationNormalized) {
  const { isLogin } = store.state
  if (!isLogin && !isSignInRoute(to)) {
    redirectLogin()
    // The router hears of a changed address only once its first navigation has ended.
    if (from === START_LOCATION) return false
    // Later ones are left unsettled: refused, it would step back in the history, across the redirect that has begun.
    return new Promise<never>(() => {})
  }

  // The window starts at the size of the sign-in page.
  const needsRoom = (!from.name && to.name === 'projectList') || isSignInRoute(to) || isSignInRoute(from)
  if (isLogin && needsRoom && isDesktop()) desktopClient().maximizeWindow()
  if (isLogin && isSignInRoute(to)) return '/'

  saveFromRoute(from, to)
  store.commit('SET_IS_DEMO', to.name === 'diffResultDemo' || to.name === 'diffResultDemoTab')
  return checkRoutePermission(from, to)
}
