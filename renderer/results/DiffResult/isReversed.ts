import type { LocationQuery } from 'vue-router'
import { queryText } from '@/base/address/queryText'

/** Whether a result page's address asks for the two documents to change sides. */
export function isReversed(query: LocationQuery): boolean {
  return queryText(query, 'reverse').toLowerCase() === 'true'
}
