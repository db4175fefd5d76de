import { ARROW_KEYS } from './LayerKeyboard'
import type { SelectionEnds } from './TextSelectionBase'

export interface KeyboardSelection extends SelectionEnds {
  /** The position in `stops` that the Up and Down keys go on from. */
  readonly keySteps: number
}

export interface KeyboardContext {
  hasText: boolean
  charCount: number
  stops: readonly number[]
}

/** What an arrow key makes of a selection; null when it changes nothing. With Shift only the head moves. */
export function moveSelection(
  { anchor, head, keySteps }: KeyboardSelection,
  { key, shiftKey }: Pick<KeyboardEvent, 'key' | 'shiftKey'>,
  { hasText, charCount, stops }: KeyboardContext,
): KeyboardSelection | null {
  if (key === ARROW_KEYS.U || key === ARROW_KEYS.D) {
    const step = keySteps + (key === ARROW_KEYS.D ? 1 : -1)
    if (step < 0 || step >= stops.length) return null
    return { anchor: shiftKey ? anchor : stops[step], head: stops[step], keySteps: step }
  }
  const by = key === ARROW_KEYS.R ? 1 : -1
  const isWithin = (place: number, last: number) => (by > 0 ? place <= last : place >= 0)
  // A page's last character is the line feed of its last block.
  if (shiftKey) return isWithin(head + by, charCount - 1) ? { anchor, head: head + by, keySteps } : null

  const end = by > 0 ? Math.max(anchor, head) : Math.min(anchor, head)
  if (hasText) return { anchor: end, head: end, keySteps }
  return isWithin(end + by, charCount) ? { anchor: anchor + by, head: head + by, keySteps } : null
}
