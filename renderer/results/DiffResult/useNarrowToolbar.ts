import { onMounted, onScopeDispose, shallowRef, watch } from 'vue'

/** In a toolbar narrower than this, in CSS pixels, labels give way to tooltips. */
const WIDE_TOOLBAR = 790

/** Whether the left document's toolbar is narrow. It is looked for anew whenever `viewer` gives another value. */
export function useNarrowToolbar(viewer: () => unknown) {
  const isMiniScreen = shallowRef(false)
  const observer = new ResizeObserver(([{ target }]) => {
    isMiniScreen.value = target.clientWidth < WIDE_TOOLBAR
  })

  function observeToolbar() {
    observer.disconnect()
    const toolbar = document.querySelector('.document-toolbar')
    if (toolbar) observer.observe(toolbar)
  }
  onMounted(observeToolbar)
  watch(viewer, observeToolbar, { flush: 'post' })
  onScopeDispose(() => observer.disconnect())

  return isMiniScreen
}
