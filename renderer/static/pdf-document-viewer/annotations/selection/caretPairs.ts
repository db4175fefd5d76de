import type { IndexPair } from '@engine/commands/results'
import { ARROW_KEYS } from './LayerKeyboard'

/** The two ends of a stored selection, each as the engine names a point: the characters before and behind it. */
export interface Carets {
  anchor: IndexPair
  focus: IndexPair
}

export function getIndexAndCount({ anchor, focus }: Carets): [start: number, count: number] {
  const [a, b] = focus[1] > anchor[1] ? [anchor[1], focus[0]] : [anchor[0], focus[1]]
  return [Math.min(a, b), Math.abs(a - b)]
}

/** What the Left or Right key makes of the carets; null when it changes nothing. */
export function moveCaretsSideways(
  { anchor, focus }: Carets,
  { key, shiftKey }: Pick<KeyboardEvent, 'key' | 'shiftKey'>,
  { hasText, charCount }: { hasText: boolean; charCount: number },
): Carets | null {
  const by = key === ARROW_KEYS.R ? 1 : -1
  const step = ([first, second]: IndexPair): IndexPair => [first + by, second + by]
  if (shiftKey) {
    const isAtEdge = by > 0 ? focus[0] >= charCount : focus[1] <= 0
    return isAtEdge ? null : { anchor, focus: step(focus) }
  }
  if (hasText) {
    const end = focus[1] < anchor[1] === by < 0 ? focus : anchor
    return { anchor: end, focus: end }
  }
  const isAtEdge = by > 0 ? anchor[1] >= charCount : anchor[0] <= 0
  return isAtEdge ? null : { anchor: step(anchor), focus: step(anchor) }
}
