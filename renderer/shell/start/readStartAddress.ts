import type { Router } from 'vue-router'
import { queryText } from '@/base/address/queryText'
import { checkShareLink } from '@/session/checkShareLink'
import { getUrlHash } from '@/session/signIn/getRedirectUrlParams'
import { isSignInRoute } from '../routes/signInRoute'

/** What the address with which the page was opened says about its visitor. */
export interface StartAddress {
  /** Empty unless the address is a share link. */
  shareKey: string
  isDemo: boolean
  isSignInPage: boolean
  /** Opens one comparison without a session. Empty when there is none. */
  ptoken: string
  ptokenCompareId: string
}

export function readStartAddress(router: Router): StartAddress {
  const route = router.resolve(getUrlHash().replace(/^\/*/, '/'))
  return {
    shareKey: checkShareLink().shareKey,
    isDemo: route.name === 'diffResultDemo',
    isSignInPage: isSignInRoute(route),
    ptoken: queryText(route.query, 'p'),
    ptokenCompareId: String(route.params.id ?? ''),
  }
}
