import type { DiffId } from '@/session/protocol/DiffRecord'

/** Goes on from `index`, away from the current one, past ignored differences. An end of the list is taken as it is. */
export function skipIgnored(
  list: readonly { id: DiffId }[],
  index: number,
  currentIndex: number,
  ignoreIds: readonly DiffId[],
): number {
  const step = Math.sign(index - currentIndex)
  const ignored = new Set(ignoreIds)
  let found = index
  while (step !== 0 && ignored.has(list[found].id) && list[found + step]) found += step
  return found
}
