import { onMounted, onScopeDispose, provide, type Ref, shallowRef } from 'vue'
import { toolbarTightness } from '@/base/toolbarTightness'
import { useViewPart } from '../viewParts'

/** From the roomiest to the tightest. A second row is taken when all labels gone do not suffice, and brings them back. */
const LOOKS = [1, 2].flatMap((rows) => [0, 1, 2, 3, 4, 5, 6, 7].map((tightness) => ({ rows, tightness })))

/** "1 2 3" for the third, so that a style sheet can ask for each. */
const stepsUpTo = (tightness: number) => Array.from({ length: tightness }, (_, step) => step + 1).join(' ')

/** Gives a toolbar the first look in which all of its tools have room. Its style sheet knows the looks. */
export function useToolbarFit(toolbar: Readonly<Ref<HTMLElement | null>>): void {
  const tightness = shallowRef(0)
  provide(toolbarTightness, tightness)
  const rows = shallowRef(1)
  useViewPart('tall-toolbar', () => rows.value > 1)

  function fit() {
    const bar = toolbar.value
    if (!bar) return
    for (const look of LOOKS) {
      bar.dataset.rows = String(look.rows)
      bar.dataset.tightness = stepsUpTo(look.tightness)
      tightness.value = look.tightness
      if (bar.scrollWidth <= bar.clientWidth && bar.scrollHeight <= bar.clientHeight) break
    }
    rows.value = Number(bar.dataset.rows)
  }

  const resizes = new ResizeObserver(fit)
  const changes = new MutationObserver(fit)
  onMounted(() => {
    if (!toolbar.value) return
    // at once, since the documents are aligned before the first frame
    fit()
    resizes.observe(toolbar.value)
    changes.observe(toolbar.value, { subtree: true, childList: true, characterData: true })
  })
  onScopeDispose(() => {
    resizes.disconnect()
    changes.disconnect()
  })
}
