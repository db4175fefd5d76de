import type { RouteLocationNormalized } from 'vue-router'
import { queryText } from '@/base/address/queryText'
import type { CompareId } from '@/session/protocol/DiffRecord'

/** The comparison that a result page's address names: by its number, or by its uuid. */
export function compareIdOf({ params, query }: Pick<RouteLocationNormalized, 'params' | 'query'>): CompareId {
  const text = String(params.id ?? queryText(query, 'compareId'))
  return Number(text) || text
}
