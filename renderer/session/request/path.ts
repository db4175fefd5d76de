import type { Id } from './types'

/** Template tag for API paths. Ids come from addresses, so each value is held to one path segment. */
export function path(parts: TemplateStringsArray, ...values: Id[]): string {
  return String.raw({ raw: parts }, ...values.map(encodeSegment))
}

function encodeSegment(value: Id): string {
  // Addresses resolve "." and ".." even when percent-encoded once.
  if (value === '.' || value === '..') return value.replaceAll('.', '%252E')
  return encodeURIComponent(value)
}
