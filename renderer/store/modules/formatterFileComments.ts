import { compareNumbers } from '@/base/values/compareNumbers'
import type { FileComment } from '@/session/protocol/FileComment'

const LAST = Number.POSITIVE_INFINITY

/** Reading order, by a thread's first box. Threads without boxes come last. */
export function sortMomments(a: FileComment, b: FileComment): number {
  const [first, second] = [a.boxes?.at(0), b.boxes?.at(0)]
  return (
    compareNumbers(first?.page ?? LAST, second?.page ?? LAST) ||
    compareNumbers(first?.box[1] ?? LAST, second?.box[1] ?? LAST)
  )
}

/** Sorts the threads into reading order and their entries by age, in place. */
export function formatterFileComments(threads: FileComment[]): FileComment[] {
  for (const { content } of threads) content.sort((a, b) => a.created_utc - b.created_utc)
  return threads.sort(sortMomments)
}
