import { mountComponent } from '@viewer/core/mountComponent'
import { debounce } from 'lodash-es'
import { onScopeDispose, type Ref, shallowRef } from 'vue'
import type { AnnotRelatedItem } from './AnnotRelatedItem'
import PopupAnnotationElementUI from './PopupAnnotationElementUI.vue'
import { findAnchor, getWantedPosition, type PageLayout, sortCards, splitColumns, stackCards } from './popupListLayout'

/** In milliseconds. A layout measures every card, so a burst of additions or moves is answered by one. */
const LAYOUT_DELAY = 50

/**
 * The cards of a list: it mounts them into `column` and keeps them in order and apart. They are not part of the
 * list's template, because each entry refreshes its own card.
 */
export function usePopupColumn(column: Readonly<Ref<HTMLElement | null>>, pages: Readonly<Ref<PageLayout>>) {
  /** The entries in their order down the document. */
  const entries = shallowRef<AnnotRelatedItem[]>([])
  let isLayoutQueued = false

  function layOut() {
    const sorted = sortCards(entries.value, pages.value)
    for (const stack of splitColumns(sorted, pages.value)) layOutColumn(stack)
    entries.value = sorted
    orderCards(sorted.flatMap((entry) => entry.popupComponent?.dom ?? []))
  }

  function layOutColumn(sorted: readonly AnnotRelatedItem[]) {
    const cards = sorted.map((entry) => ({
      ...getWantedPosition(entry, pages.value),
      height: entry.popupComponent?.dom?.offsetHeight ?? 0,
    }))
    const tops = stackCards(cards, findAnchor(sorted, pages.value))
    for (const [index, entry] of sorted.entries()) {
      const pos = { top: tops[index], left: cards[index].left }
      if (pos.top !== entry.listPos.top || pos.left !== entry.listPos.left) entry.setListPos(pos)
    }
  }

  const layOutLater = debounce(layOut, LAYOUT_DELAY)

  /** Lays out before the next paint, and once: every editor of a batch of new cards reports its first height. */
  function layOutSoon() {
    if (isLayoutQueued) return
    isLayoutQueued = true
    queueMicrotask(() => {
      isLayoutQueued = false
      layOut()
    })
  }

  /** The Tab key follows the elements' order. The card with the keyboard stays put, as moving it would blur it. */
  function orderCards(cards: HTMLElement[]) {
    const { value: list } = column
    if (!list) return
    const focused = cards.findIndex((card) => card.contains(document.activeElement))
    insertInOrder(list, cards.slice(0, Math.max(0, focused)), list.firstChild)
    insertInOrder(list, cards.slice(focused + 1), focused < 0 ? list.firstChild : cards[focused].nextSibling)
  }

  function add(entry: AnnotRelatedItem) {
    if (!column.value || entries.value.includes(entry)) return
    entry.pin = true
    entry.setListPos(getWantedPosition(entry, pages.value))
    const props = entry.popupComponentProps
    entry.popupComponent = mountComponent(PopupAnnotationElementUI, { target: column.value, props })
    entry.popupComponent.on('editor-resize', layOutSoon)
    entry.bindComponentEvents()
    entry.listPopupSetPosCallback = () => layOutLater()
    // The layout sorts them, once for all that are added together.
    entries.value = [...entries.value, entry]
    layOutLater()
  }

  function remove(entry: AnnotRelatedItem) {
    release(entry)
    entries.value = entries.value.filter((other) => other !== entry)
    layOutLater()
  }

  function clear() {
    for (const entry of entries.value) release(entry)
    entries.value = []
    layOutLater.cancel()
  }

  onScopeDispose(clear)

  return { entries, add, remove, clear, layOut, layOutLater }
}

/** Moves only the cards that stand elsewhere: the browser has to lay out anew whatever is moved. */
function insertInOrder(list: HTMLElement, cards: readonly HTMLElement[], start: ChildNode | null) {
  let next = start
  for (const card of cards) {
    if (card === next) next = card.nextSibling
    else list.insertBefore(card, next)
  }
}

/** The entry may live on, but has no card and no say in the list any more. */
function release(entry: AnnotRelatedItem) {
  entry.popupComponent?.destroy()
  entry.popupComponent = undefined
  entry.listPopupToggleCallback = undefined
  entry.listPopupSetPosCallback = undefined
  entry.listPopupRemoveCallback = undefined
}
