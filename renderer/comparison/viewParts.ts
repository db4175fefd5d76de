import { type InjectionKey, inject, provide, shallowReactive, watch } from 'vue'

/** A part of a comparison view that changes the look of the whole view. */
type ViewPart = 'footer' | 'tall-toolbar' | 'side-panel'

/** How many of each kind there are. */
const viewParts: InjectionKey<Record<ViewPart, number>> = Symbol('viewParts')

/** For the view itself: the parts that it has, kept up to date. */
export function provideViewParts() {
  const parts = shallowReactive({ footer: 0, 'tall-toolbar': 0, 'side-panel': 0 })
  provide(viewParts, parts)
  return parts
}

/**
 * Tells the view around a component that it has a part. A style sheet could ask by `:has`, but the browser would look
 * for the answer again whenever anything changes on a page of a document.
 */
export function useViewPart(part: ViewPart, isThere: () => boolean = () => true): void {
  const parts = inject(viewParts, undefined)
  if (!parts) return
  const count = (isPart: boolean, _: unknown, onCleanup: (end: () => void) => void) => {
    if (!isPart) return
    parts[part]++
    onCleanup(() => void parts[part]--)
  }
  watch(isThere, count, { immediate: true, flush: 'sync' })
}
