import { onScopeDispose } from 'vue'
import type { SelectOptions } from './SelectOptions'

const STEPS: Partial<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 }
/**
 * What has the focus after a click on a document, the strip or the difference list. On HTML nothing takes it, and the
 * keys still scroll what was clicked.
 */
const CLICKED_FOCUS =
  '[data-id=viewerContainer], .html-container *, .diff-control-bar, .diff-control-bar button, .difference-list *, body'

/** Up and Down select the previous and the next difference, wherever the focus is. */
export function useDiffControlKeys(
  currentIndex: () => number,
  select: (index: number, options: SelectOptions) => unknown,
): void {
  function keyDownHandle(event: KeyboardEvent) {
    const step = STEPS[event.key]
    if (!step) return
    // What was clicked has the focus, and the browser would scroll it off the difference just shown.
    const isOnClicked = event.target instanceof Element && event.target.matches(CLICKED_FOCUS)
    if (isOnClicked && currentIndex() >= 0) event.preventDefault()
    select(currentIndex() + step, { inCenter: true })
  }

  document.addEventListener('keydown', keyDownHandle)
  onScopeDispose(() => document.removeEventListener('keydown', keyDownHandle))
}
