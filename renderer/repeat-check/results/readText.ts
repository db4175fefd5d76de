import { isRecord } from '@/base/values/isRecord'

/** The text that a repeat point carries beside the rectangles of one side; empty when it has none. */
export function readText(side: unknown): string {
  return isRecord(side) && typeof side.text === 'string' ? side.text : ''
}
