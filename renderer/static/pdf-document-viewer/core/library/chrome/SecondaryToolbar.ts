/*
 * Turns clicks in the tools menu into requests on the event bus and shows the state that the
 * viewer reports back. A click sends, say, 'switchscrollmode'; the mark on the chosen button moves
 * when 'scrollmodechanged' arrives, not at the click itself. Page number and page count are pushed
 * in by the owner and together decide which page buttons are enabled. Whether the menu is open is
 * read from the toolbar element, so there is no second flag to keep in step. Listeners end when
 * the context's signal aborts.
 */
import type { ViewerConfiguration } from '@viewer/core/getViewerConfiguration'
import type { ViewerCommand } from '../ViewerEvents'
import type { ChromeContext } from './ChromeContext'
import { isHidden, setChosen, setExpanded, setHidden } from './elementStates'
import { CursorTool, ScrollMode, SpreadMode } from './viewModes'

type Items = ViewerConfiguration['secondaryToolbar']
type Choices = Map<number, HTMLButtonElement>

/**
 * A value without a button, such as -1 for an unknown mode, clears the mark from the whole group.
 */
function showChoice(choices: Choices, chosen: number) {
  for (const [value, button] of choices) setChosen(button, value === chosen)
}

/** The menu behind the "Tools" button. */
export class SecondaryToolbar {
  readonly #items: Items
  readonly #scrollModes: Choices
  readonly #spreadModes: Choices
  #pageNumber = 0
  #pagesCount = 0

  constructor(items: Items, { eventBus, signal }: ChromeContext) {
    this.#items = items
    this.#scrollModes = new Map([
      [ScrollMode.PAGE, items.scrollPageButton],
      [ScrollMode.VERTICAL, items.scrollVerticalButton],
      [ScrollMode.HORIZONTAL, items.scrollHorizontalButton],
      [ScrollMode.WRAPPED, items.scrollWrappedButton],
    ])
    this.#spreadModes = new Map([
      [SpreadMode.NONE, items.spreadNoneButton],
      [SpreadMode.ODD, items.spreadOddButton],
      [SpreadMode.EVEN, items.spreadEvenButton],
    ])
    const cursorTools: Choices = new Map([
      [CursorTool.SELECT, items.cursorSelectToolButton],
      [CursorTool.HAND, items.cursorHandToolButton],
    ])
    const onClick = (element: HTMLElement, act: () => void) => element.addEventListener('click', act, { signal })
    // Closes before acting, so the menu is already hidden when the command goes out.
    const onPick = (element: HTMLElement, act: () => void) =>
      onClick(element, () => {
        this.close()
        act()
      })

    onClick(items.toggleButton, () => this.#setOpen(!this.isOpen))
    onClick(items.viewBookmarkButton, () => this.close())
    // The menu stays open for these two: a half turn takes two clicks.
    onClick(items.pageRotateCwButton, () => eventBus.dispatch('rotatecw', { source: this }))
    onClick(items.pageRotateCcwButton, () => eventBus.dispatch('rotateccw', { source: this }))
    const commands: [HTMLElement, ViewerCommand][] = [
      [items.presentationModeButton, 'presentationmode'],
      [items.openFileButton, 'openfile'],
      [items.printButton, 'print'],
      [items.downloadButton, 'download'],
      [items.firstPageButton, 'firstpage'],
      [items.lastPageButton, 'lastpage'],
      [items.documentPropertiesButton, 'documentproperties'],
    ]
    for (const [button, command] of commands) onPick(button, () => eventBus.dispatch(command, { source: this }))
    for (const [tool, button] of cursorTools)
      onPick(button, () => eventBus.dispatch('switchcursortool', { source: this, tool }))
    for (const [mode, button] of this.#scrollModes)
      onPick(button, () => eventBus.dispatch('switchscrollmode', { source: this, mode }))
    for (const [mode, button] of this.#spreadModes)
      onPick(button, () => eventBus.dispatch('switchspreadmode', { source: this, mode }))
    items.toolbar.addEventListener('keydown', this.#onKeyDown, { signal })

    eventBus._on('cursortoolchanged', ({ tool }) => showChoice(cursorTools, tool), { signal })
    eventBus._on('scrollmodechanged', ({ mode }) => this.#showScrollMode(mode), { signal })
    eventBus._on('spreadmodechanged', ({ mode }) => showChoice(this.#spreadModes, mode), { signal })
    // Needs the two maps filled above. It leaves the cursor tools alone: their marks wait for
    // 'cursortoolchanged'.
    this.reset()
  }

  get isOpen() {
    return !isHidden(this.#items.toolbar)
  }

  /** Whether the node lies in the menu or in the button that opens it. */
  contains(node: Node) {
    // The toggle button counts as inside: if a caller closed the menu on a press there, the click
    // that follows would open it again.
    return this.#items.toolbar.contains(node) || this.#items.toggleButton.contains(node)
  }

  close() {
    this.#setOpen(false)
  }

  setPageNumber(pageNumber: number) {
    this.#pageNumber = pageNumber
    this.#enablePageButtons()
  }

  setPagesCount(pagesCount: number) {
    this.#pagesCount = pagesCount
    this.#enablePageButtons()
  }

  reset() {
    // Set directly, because setPagesCount refreshes the buttons for both numbers. At 0 of 0 the
    // first, last and rotate buttons are disabled.
    this.#pageNumber = 0
    this.setPagesCount(0)
    this.#showScrollMode(ScrollMode.VERTICAL)
    showChoice(this.#spreadModes, SpreadMode.NONE)
  }

  /**
   * As an arrow function it keeps `this` when handed to addEventListener. Focus moves to the
   * toggle button so that it is not left inside the closed menu.
   */
  readonly #onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return
    this.close()
    this.#items.toggleButton.focus()
  }

  #setOpen(open: boolean) {
    setHidden(this.#items.toolbar, !open)
    setExpanded(this.#items.toggleButton, open)
  }

  /**
   * The chosen spread button keeps its mark while disabled; any other scroll mode enables the
   * group again.
   */
  #showScrollMode(mode: number) {
    showChoice(this.#scrollModes, mode)
    // Pages in one row cannot be joined to spreads.
    for (const button of this.#spreadModes.values()) button.disabled = mode === ScrollMode.HORIZONTAL
  }

  /**
   * On page 1 of 5 the first-page button is disabled and the last-page button enabled (1 < 5); on
   * page 5 it is the reverse.
   */
  #enablePageButtons() {
    const { firstPageButton, lastPageButton, pageRotateCwButton, pageRotateCcwButton } = this.#items
    firstPageButton.disabled = this.#pageNumber <= 1
    lastPageButton.disabled = this.#pageNumber >= this.#pagesCount
    pageRotateCwButton.disabled = this.#pagesCount === 0
    pageRotateCcwButton.disabled = this.#pagesCount === 0
  }
}
