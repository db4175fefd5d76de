import type { LocationQuery } from 'vue-router'
import { queryText } from '@/base/address/queryText'

interface Surroundings {
  query: LocationQuery
  /** The query of the page's own address, outside the hash. */
  search: string
  /** The user came through this client's lists, and not by a link or in somebody else's page. */
  hasOwnWayBack: boolean
}

/** Whoever made the address has the last word. */
export function showToolbarBack({ query, search, hasOwnWayBack }: Surroundings): boolean {
  const hidden = [queryText(query, 'hidden_back_button'), new URLSearchParams(search).get('hidden_back_button')]
  return !hidden.includes('true') && (Boolean(query.backUrl) || hasOwnWayBack)
}
