import type { RouteComponent, RouteRecordRaw } from 'vue-router'
import { queryText } from '@/base/address/queryText'

/** A sign-in page. It is told the address to go on to. */
export function signInRoute(path: string, name: string, component: () => Promise<RouteComponent>): RouteRecordRaw {
  return {
    path,
    name,
    component,
    meta: { hideHeader: true },
    props: ({ query }) => ({ redirect: queryText(query, 'redirect') }),
  }
}

export function isSignInRoute({ name }: { name: unknown }): boolean {
  return name === 'login' || name === 'accountLogin'
}
