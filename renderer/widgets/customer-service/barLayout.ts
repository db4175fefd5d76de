import type { ModuleName } from './stores'

export type BarEntryValue = ModuleName | 'helpDocs' | 'clientUpgrade'

/** Distances from the window's edges, in CSS pixels. Left wins over right, top over bottom. */
export type BarPosition = Partial<Record<'left' | 'top' | 'right' | 'bottom', number>>

interface Size {
  width: number
  height: number
}

const MARGIN_RIGHT = 30
const MARGIN_BOTTOM = 43

/** The bar's top left corner in the window. */
export function placeBar(position: BarPosition, bar: Size, window: Size): { left: number; top: number } {
  return {
    left: position.left ?? window.width - bar.width - (position.right ?? MARGIN_RIGHT),
    top: position.top ?? window.height - bar.height - (position.bottom ?? MARGIN_BOTTOM),
  }
}

/** Between the bar and the pages' own controls. */
const GAP = 10

/**
 * Tells the pages how much of the window's lower right corner is covered, from this point on: what scrolls there ends
 * with that much room. Without a point nothing is covered.
 */
export function reserveCorner(point?: { left: number; top: number }): void {
  const { style } = document.documentElement
  style.setProperty('--service-bar-width', point ? `${innerWidth - point.left + GAP}px` : '')
  style.setProperty('--service-bar-height', point ? `${innerHeight - point.top + GAP}px` : '')
}
