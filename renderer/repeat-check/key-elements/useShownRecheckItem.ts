import { computed, nextTick, shallowRef, watch } from 'vue'
import { EventBus } from '@/base/EventBus'
import type { RecheckItem } from '@/store/modules/repeatCheck/RecheckItem'
import { store } from '@/store/store'

/** Has the comparison view show the active item of the review: on both documents, or on its own alone. */
export function useShownRecheckItem() {
  const review = store.state.repeatCheckModule
  const items = computed(() => review.activeRecheckData.data ?? [])
  const activeItem = computed((): RecheckItem | undefined => items.value[review.activeRecheckIndex ?? -1])
  const seat = computed(() => activeItem.value?.seat ?? 'left')
  /** The active item, unless the user has folded its entry away. */
  const shown = shallowRef<RecheckItem>()

  async function present(item?: RecheckItem) {
    shown.value = item
    if (!store.getters['repeatCheckModule/isRecheckCompanyInfo']) return EventBus.emit('change-custom-annotation', item)
    const info = { pdfSeat: seat.value, annotationSeat: 'right', data: item } as const
    store.dispatch('repeatCheckModule/updateOnlyLeftPdfAnnotationInfo', info)
    // The entry at which the line ends may have been out of sight, or have moved.
    await nextTick()
    EventBus.emit('refresh-recheck-line')
  }

  // The list too: choosing it anew has emptied what the view was given.
  watch([activeItem, () => review.activeRecheckData], ([item]) => item && present(item), { immediate: true })

  /** Makes an item the active one; without one, the active one stays but is not shown. */
  function show(item?: RecheckItem) {
    if (!item || item === activeItem.value) present(item)
    else store.dispatch('repeatCheckModule/updateActiveRecheckIndex', items.value.indexOf(item))
  }

  return { items, activeItem, seat, shown, show }
}
