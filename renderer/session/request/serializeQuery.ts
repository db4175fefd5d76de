import type { Query } from './types'

/** The members that have a value, as texts. A list becomes its elements joined by ",". */
export function queryEntries(query?: Query | null): [name: string, value: string][] {
  return Object.entries(query ?? {})
    .filter(([, value]) => value != null)
    .map(([name, value]) => [name, String(value)])
}

/** "?name=value&…", or the empty text when no member has a value. */
export function serializeQuery(query?: Query | null): string {
  const pairs = queryEntries(query).map((pair) => pair.map(encodeURIComponent).join('='))
  return pairs.length ? `?${pairs.join('&')}` : ''
}

/** The address with the query appended to any that it already has. */
export function appendQuery(address: string, query?: Query): string {
  const text = serializeQuery(query)
  return address + (address.includes('?') ? text.replace('?', '&') : text)
}
