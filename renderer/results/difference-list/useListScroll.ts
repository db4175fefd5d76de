import { nextTick, type Ref } from 'vue'
import { useRoomFilling } from '../useRoomFilling'
import type { ListEntries } from './useListEntries'

/** The next batch is fetched this close to an end of the list, in CSS pixels. */
const LOAD_DISTANCE = 20

/** Loads more of the difference list whenever one of its ends comes into view. */
export function useListScroll(list: Readonly<Ref<HTMLElement | undefined>>, listEntries: ListEntries) {
  const { entries, firstIndex, loading, noMore, isError, loadLater, loadEarlier } = listEntries

  let isGrowingUpwards = false

  /** What is on screen stays there. The browser would see to that itself, but not at the very top. */
  async function growUpwards(view: HTMLElement) {
    const anchor = view.querySelector('li')
    const before = anchor?.offsetTop ?? 0
    isGrowingUpwards = true
    const hasGrown = await loadEarlier()
    await nextTick()
    isGrowingUpwards = false
    // Gone with a change of the filter or a leap to another entry.
    if (!anchor?.isConnected) return void fillUp()
    if (!hasGrown) return
    view.scrollTop += anchor.offsetTop - before
    scrollChange()
  }

  function scrollChange() {
    if (!list.value || isError.value || loading.value || isGrowingUpwards) return
    const { clientHeight, scrollTop, scrollHeight } = list.value
    const entriesEnd = scrollHeight - Number.parseFloat(getComputedStyle(list.value).paddingBottom)
    if (!noMore.value && clientHeight + scrollTop + LOAD_DISTANCE >= entriesEnd) loadLater()
    else if (firstIndex.value > 0 && scrollTop <= LOAD_DISTANCE) growUpwards(list.value)
  }

  const fillUp = () => entries.value.length > 0 && scrollChange()
  useRoomFilling(list, () => entries.value, fillUp)

  return scrollChange
}
