/*
 * Holds the hover state of the strip, set either through one timer, where the latest call wins, or
 * at once together with a sub-file.
 */
import { onScopeDispose, shallowRef } from 'vue'

/** Which difference's icon the pointer is on and, in a one-to-many result, which of its sub-files. */
export function useIconHover() {
  const hoveredIndex = shallowRef<number | null>(null)
  const hoveredSubFileNum = shallowRef<number | null>(null)
  let pending: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(pending))

  function hoverTooltip(index: number | null, delay = 0) {
    clearTimeout(pending)
    // Another icon's tooltip goes at once, without waiting for the delay; on null the current one
    // stays until the delay is over.
    if (index !== null && index !== hoveredIndex.value) hoveredIndex.value = null
    pending = setTimeout(() => {
      hoveredIndex.value = index
    }, delay)
  }

  function hoverMultiTooltip(index: number | null, subFileNum: number | null) {
    hoveredIndex.value = index
    hoveredSubFileNum.value = subFileNum
  }

  return { hoveredIndex, hoveredSubFileNum, hoverTooltip, hoverMultiTooltip }
}
