import { computed, onBeforeUnmount, onMounted, type Ref, shallowRef } from 'vue'
import type { DiffControlItem } from './DiffControlItem'

/** The strip is drawn in bands of this height, so that most scroll events change nothing in the page. */
const BAND_HEIGHT = 500

/**
 * The icons worth having in the page: those in and around the visible part of the strip, the highlighted
 * one (lines end at it and the documents follow it), and the last (stacked icons may reach beyond the
 * document's end, and the strip must scroll that far).
 */
export function useIconsInView(
  strip: Readonly<Ref<HTMLElement | null>>,
  icons: Readonly<Ref<readonly DiffControlItem[]>>,
  activeIndex: Readonly<Ref<number | null>>,
) {
  const from = shallowRef(0)
  const to = shallowRef(window.innerHeight)

  function measureView() {
    if (!strip.value) return
    const { scrollTop, clientHeight } = strip.value
    from.value = (Math.floor(scrollTop / BAND_HEIGHT) - 1) * BAND_HEIGHT
    to.value = (Math.ceil((scrollTop + clientHeight) / BAND_HEIGHT) + 1) * BAND_HEIGHT
  }

  const resizes = new ResizeObserver(measureView)
  onMounted(() => strip.value && resizes.observe(strip.value))
  onBeforeUnmount(() => resizes.disconnect())

  const iconsInView = computed(() => {
    const [least, most, active, last] = [from.value, to.value, activeIndex.value, icons.value.at(-1)]
    return icons.value.filter(
      (icon) => (icon.top >= least && icon.top <= most) || icon.index === active || icon === last,
    )
  })

  return { iconsInView, measureView }
}
