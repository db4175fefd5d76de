import type { LocationQuery } from 'vue-router'

/** The value of a query key, the first when the address repeats it, or the empty text. */
export function queryText(query: LocationQuery, key: string): string {
  return [query[key]].flat()[0] ?? ''
}
