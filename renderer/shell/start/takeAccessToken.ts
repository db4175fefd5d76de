import { parseQuery, stringifyQuery } from 'vue-router'
import { queryText } from '@/base/address/queryText'

/**
 * Gives the access token that the address brought, or the empty text, and removes it from the address.
 * Call it before anything copies the address: a redirect to sign-in would carry the token along.
 */
export function takeAccessToken(): string {
  const address = new URL(location.href)
  const [, route, routeQuery] = /^([^?]*)\??(.*)$/.exec(address.hash) ?? []
  const query = parseQuery(routeQuery)
  const routeToken = queryText(query, 'access_token')
  const pageToken = address.searchParams.get('token') ?? ''

  if (routeToken) {
    const rest = stringifyQuery({ ...query, access_token: undefined })
    address.hash = rest ? `${route}?${rest}` : route
  }
  if (pageToken) address.search = ''
  if (routeToken || pageToken) history.replaceState(history.state, '', address)
  return routeToken || pageToken
}
