/*
 * Connects the main toolbar's controls to the event bus and displays the state handed in through
 * its setters. The controls change nothing in the viewer themselves: they send commands or raw
 * field values, and the owner answers with setPageNumber, setPagesCount or setPageScale. Page
 * number, label and count are stored, because any change to one of them redraws the whole page
 * display.
 */
import type { ViewerConfiguration } from '@viewer/core/getViewerConfiguration'
import type { ViewerCommand } from '../ViewerEvents'
import type { ChromeContext } from './ChromeContext'
import { DEFAULT_SCALE_VALUE, MAX_SCALE, MIN_SCALE } from './scaleLimits'

/** The main toolbar: sends what is asked for to the bus and shows the page and zoom it is told. */
export class Toolbar {
  readonly items: ViewerConfiguration['toolbar']
  readonly #context: ChromeContext
  #pageNumber = 0
  #pageLabel: string | null = null
  #pagesCount = 0
  #hasPageLabels = false

  constructor(items: ViewerConfiguration['toolbar'], context: ChromeContext) {
    this.items = items
    this.#context = context
    const { eventBus, signal } = context
    const commands: [HTMLElement, ViewerCommand][] = [
      [items.previous, 'previouspage'],
      [items.next, 'nextpage'],
      [items.zoomIn, 'zoomin'],
      [items.zoomOut, 'zoomout'],
      [items.openFile, 'openfile'],
      [items.print, 'print'],
      [items.download, 'download'],
      [items.presentationModeButton, 'presentationmode'],
    ]
    for (const [button, command] of commands) {
      button.addEventListener('click', () => eventBus.dispatch(command, { source: this }), { signal })
    }
    const { pageNumber, scaleSelect } = items
    // Sends the text as typed; it may be a label or a number, and nothing is checked here.
    const goToPage = () => eventBus.dispatch('pagenumberchanged', { source: this, value: pageNumber.value })
    const zoom = () => eventBus.dispatch('scalechanged', { source: this, value: scaleSelect.value })
    pageNumber.addEventListener('click', () => pageNumber.select(), { signal })
    pageNumber.addEventListener('change', goToPage, { signal })
    scaleSelect.addEventListener('change', zoom, { signal })
    this.reset()
  }

  setPageNumber(pageNumber: number, pageLabel: string | null) {
    this.#pageNumber = pageNumber
    this.#pageLabel = pageLabel
    this.#showPage()
  }

  setPagesCount(pagesCount: number, hasPageLabels: boolean) {
    this.#pagesCount = pagesCount
    this.#hasPageLabels = hasPageLabels
    // A number field cannot hold labels such as "iv".
    this.items.pageNumber.type = hasPageLabels ? 'text' : 'number'
    this.items.pageNumber.max = String(pagesCount)
    this.#showPage()
  }

  setPageScale(presetValue: string | undefined, scale: number) {
    const { scaleSelect, customScaleOption, zoomIn, zoomOut } = this.items
    zoomOut.disabled = scale <= MIN_SCALE
    zoomIn.disabled = scale >= MAX_SCALE
    // A scale without a preset name can still match an option: 1.25 finds one whose value is
    // "1.25".
    const value = presetValue ?? String(scale)
    const preset = [...scaleSelect.options].find((option) => option.value === value)
    if (!preset) {
      // Keeps two decimals: 1.23456 becomes 12346 / 100 = 123.46.
      const percent = Math.round(scale * 10000) / 100
      customScaleOption.textContent = this.#context.l10n.format('page_scale_percent', { scale: percent })
    }
    // Setting the index from code fires no 'change' event, so this does not send 'scalechanged'
    // back.
    scaleSelect.selectedIndex = (preset ?? customScaleOption).index
  }

  reset() {
    this.setPagesCount(0, false)
    this.setPageNumber(0, null)
    // Scale 1 lies between the limits, so both zoom buttons are enabled.
    this.setPageScale(DEFAULT_SCALE_VALUE, 1)
  }

  #showPage() {
    const { pageNumber: field, numPages, previous, next } = this.items
    const position = { pageNumber: this.#pageNumber, pagesCount: this.#pagesCount }
    // The field shows the label, but the buttons below go by position: a first page labelled "iv"
    // still disables `previous`.
    field.value = String(this.#hasPageLabels ? (this.#pageLabel ?? '') : this.#pageNumber)
    numPages.textContent = this.#context.l10n.format(this.#hasPageLabels ? 'page_of_pages' : 'of_pages', position)
    previous.disabled = this.#pageNumber <= 1
    next.disabled = this.#pageNumber >= this.#pagesCount
  }
}
