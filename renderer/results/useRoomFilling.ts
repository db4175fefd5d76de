import { type Ref, watch } from 'vue'

/**
 * Calls `fillUp` whenever a list has other entries or another height. More are loaded as it is scrolled, but in a tall
 * window they may leave nothing to scroll, and the rest could never be reached.
 */
export function useRoomFilling(
  list: Readonly<Ref<HTMLElement | null | undefined>>,
  entries: () => unknown,
  fillUp: () => void,
) {
  watch(entries, fillUp, { flush: 'post' })
  watch(list, (element, _, onCleanup) => {
    if (!element) return
    const observer = new ResizeObserver(fillUp)
    observer.observe(element)
    onCleanup(() => observer.disconnect())
  })
}
