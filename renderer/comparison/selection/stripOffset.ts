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
