/** Scrolls elements, and can tell the scroll events that this causes from a user's. */
export function createPlacing() {
  const placedAt = new WeakMap<Element, number>()

  function scrollTo(element: Element, offset: number) {
    element.scrollTop = offset
    placedAt.set(element, element.scrollTop)
  }

  /**
   * Nobody has scrolled the element since it was moved from here. Its scroll event is then a mere echo, and
   * following that would undo the alignment.
   */
  function isAsPlaced(element: Element): boolean {
    const { scrollTop, scrollHeight, clientHeight } = element
    // Content that has shrunk since takes the offset along.
    const offset = Math.min(placedAt.get(element) ?? Number.NaN, scrollHeight - clientHeight)
    if (Math.abs(offset - scrollTop) < 1) return true
    placedAt.delete(element)
    return false
  }

  return { scrollTo, isAsPlaced }
}
