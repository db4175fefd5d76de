import type { CompareId } from '@/session/protocol/DiffRecord'

/** The id of the open comparison, for an action that makes no sense without one. */
export function requireCompareId({ id }: { id?: CompareId }): CompareId {
  if (id === undefined) throw new Error('No comparison is open')
  return id
}
