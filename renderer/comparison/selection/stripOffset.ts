import { FIRST_ICON_TOP } from '../control-bar/layOutIcons'

/** A stretch of the strip's content, in CSS pixels from its top. */
export interface Stretch {
  top: number
  height: number
}

/** The scroll offset that brings an icon into the visible stretch: to its middle, or by the shortest way. */
export function stripOffset(icon: Stretch, visible: Stretch, inCenter: boolean): number {
  if (inCenter) return Math.max(0, icon.top - (visible.height - icon.height) / 2)
  return Math.max(0, Math.min(icon.top, Math.max(visible.top, icon.top + icon.height - visible.height)))
}

/**
 * The scroll offset that brings the active icon level with its mark, or to where the navigator just does not cover it.
 * The strip stands for all sheets of a workbook, and goes on where a sheet ends: its last rows do not come up to it.
 */
export function levelOffset(strip: Element, icon: DOMRect, mark: DOMRect): number {
  const highest = strip.getBoundingClientRect().top + FIRST_ICON_TOP
  return strip.scrollTop + icon.top - Math.max(mark.top, highest)
}
