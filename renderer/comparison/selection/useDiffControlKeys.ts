import { onScopeDispose } from 'vue'
import type { SelectOptions } from './SelectOptions'

const STEPS: Partial<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 }

/** Up and Down select the previous and the next difference, wherever the focus is. */
export function useDiffControlKeys(
  currentIndex: () => number,
  select: (index: number, options: SelectOptions) => unknown,
): void {
  function keyDownHandle({ key }: KeyboardEvent) {
    const step = STEPS[key]
    if (step) select(currentIndex() + step, { inCenter: true })
  }

  document.addEventListener('keydown', keyDownHandle)
  onScopeDispose(() => document.removeEventListener('keydown', keyDownHandle))
}
