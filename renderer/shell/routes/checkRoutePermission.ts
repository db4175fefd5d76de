import type { RouteLocationNormalized, RouteLocationRaw } from 'vue-router'
import { t } from '@/base/i18n'
import { webNotify } from '@/base/notices/webNotify'
import { failureMessage } from '@/session/errors/failureMessage'
import { featurePerimeter, isFeatureOn } from '@/session/perimeters'
import { store } from '@/store/store'
import { isSignInRoute } from './signInRoute'

/** Applies the target's feature switches. Gives the route to open in its place, or nothing when it may open. */
export async function checkRoutePermission(
  from: RouteLocationNormalized,
  to: RouteLocationNormalized,
): Promise<RouteLocationRaw | undefined> {
  const isGranted = to.matched.every(({ meta }) => !meta.feature || isFeatureOn(meta.feature))
  const isArriving = to.name === 'projectList' && (!from.name || isSignInRoute(from))

  if (!isGranted) {
    const isLeavingNotFound = to.name === 'projectList' && (from.name === '404' || from.name === 'notFound')
    return isArriving || isLeavingNotFound ? homeWithoutList() : { name: 'notFound' }
  }
  if (isArriving && featurePerimeter.enableCommonCompare() && (await hasOnlySharedComparisons())) {
    return { path: '/commonProjectList' }
  }
  return undefined
}

function homeWithoutList(): RouteLocationRaw {
  if (featurePerimeter.enableRepeatCheckTab()) return { path: '/repeatCheck', query: { page: 1 } }
  webNotify('error', t('错误'), t('当前用户没有功能权限'))
  // The sign-in page would send a signed-in user straight back here.
  return { name: 'notFound' }
}

async function hasOnlySharedComparisons(): Promise<boolean> {
  const firstPage = { page: 1, size: 10 }
  const sharedContainer = { container_type: 'non_perm', container_id: store.state.config.non_perm_container_id }
  try {
    const [shared, own] = await Promise.all([
      store.dispatch('projectListModule/getFileList', { ...firstPage, ...sharedContainer }),
      store.dispatch('projectListModule/getFileList', firstPage),
    ])
    return own.items.length === 0 && shared.items.length > 0
  } catch (failure) {
    console.error('The lists could not be counted:', failureMessage(failure))
    return false
  }
}
