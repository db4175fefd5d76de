import type { Component } from 'vue'

/** What the sidebar asks of the list in a tab. */
export interface SidebarList {
  toggleVisible(visible: boolean): void
  updateAnnotationPositionDebounce(): void
}

export interface SidebarListProps {
  /** The viewer's scrolling element. */
  container: HTMLElement
  getCurrentPageNumber(): number
  /** The list's word for its entries. */
  typeLabel?: string
}

export interface SidebarTab {
  key: string
  label: string
  /** Exposes a `SidebarList`. Whoever adds the tab brings it, so a viewer without tabs does not load it. */
  component: Component
  props: SidebarListProps
}
