import { waitAtMost } from './waitAtMost'

/** A frame that takes longer than this many milliseconds may never come: the window is covered, say. */
const FRAME_LIMIT_MS = 100

let lastFrame = Promise.resolve()

/**
 * Resolves when no other page image waits for the screen, of whichever viewer. A canvas takes over its pixels only at
 * the end of the frame, so two images in one frame make a task long enough to be felt.
 */
export function awaitFreeFrame(): Promise<void> {
  const turn = lastFrame
  lastFrame = turn.then(() => (document.hidden ? undefined : waitAtMost(FRAME_LIMIT_MS, afterNextFrame())))
  return turn
}

function afterNextFrame(): Promise<void> {
  return new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
}
