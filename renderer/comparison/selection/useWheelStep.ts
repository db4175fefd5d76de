import { debounce } from 'lodash-es'
import { onScopeDispose } from 'vue'
import { store } from '@/store/store'

/** Wheel events that follow each other within this many milliseconds are one turn, and step one difference. */
const WHEEL_BURST_GAP = 100

export const isWheelJumpOn = () => store.state.pdfDiffResultModule.enableWheelJumpDiff

/** Gives the strip's wheel listener, which in wheel-jump mode selects the next or the previous difference. */
export function useWheelStep(currentIndex: () => number, select: (index: number) => unknown) {
  const gotoNextDiff = debounce(({ deltaY }: WheelEvent) => {
    if (isWheelJumpOn() && deltaY !== 0) select(currentIndex() + Math.sign(deltaY))
  }, WHEEL_BURST_GAP)
  onScopeDispose(gotoNextDiff.cancel)
  return gotoNextDiff
}
