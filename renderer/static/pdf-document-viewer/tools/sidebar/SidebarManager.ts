import { type MountedComponent, mountComponent } from '@viewer/core/mountComponent'
import type { SidebarList, SidebarTab } from './SidebarTab'
import Tabs from './Tabs.vue'

/** The area beside a viewer's pages that shows one list at a time. Extensions add its tabs. */
export class SidebarManager {
  readonly tabMap = new Map<string, SidebarTab>()
  readonly containerEle: HTMLElement
  tabs?: MountedComponent<typeof Tabs>

  constructor({ containerEle }: { containerEle: HTMLElement }) {
    this.containerEle = containerEle
    this.reset()
  }

  /** A tab of the same key is replaced where it stands. */
  addTab(tab: SidebarTab): void {
    this.tabMap.set(tab.key, tab)
    this.renderTabs()
  }

  getComponentIns(key: string): SidebarList | null | undefined {
    return this.tabs?.getComponentIns(key)
  }

  setActiveTabKey(key: string): void {
    this.tabs?.setActiveTabKey(key)
    if (this.visible) this.#tellActiveList()
  }

  getActiveTabKey(): string | null | undefined {
    return this.tabs?.getActiveTabKey()
  }

  get activeComponentIns(): SidebarList | null | undefined {
    const key = this.getActiveTabKey()
    return key ? this.getComponentIns(key) : null
  }

  renderTabs(): void {
    if (this.tabs) this.tabs.items = [...this.tabMap.values()]
  }

  get visible(): boolean | undefined {
    return this.tabs?.visible
  }

  set visible(visible: boolean) {
    if (!this.tabs) return
    this.tabs.visible = visible
    this.#tellActiveList()
  }

  reset(startOver = true): void {
    this.tabMap.clear()
    this.tabs?.destroy()
    this.tabs = startOver ? mountComponent(Tabs, { target: this.containerEle }) : undefined
  }

  destroy(): void {
    this.reset(false)
  }

  /** In the next frame, when the list is laid out and can measure itself. */
  #tellActiveList(): void {
    requestAnimationFrame(() => {
      const { activeComponentIns: list, visible = false } = this
      list?.toggleVisible(visible)
      if (visible) list?.updateAnnotationPositionDebounce()
    })
  }
}
