import type PopupAnnotationElementList from '@viewer/annotations/popup/PopupAnnotationElementList.vue'

/** What a tab shows. */
export type SidebarList = InstanceType<typeof PopupAnnotationElementList>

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
  props: SidebarListProps
}
