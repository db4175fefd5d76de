/*
 * Turns the search field, its checkboxes and its buttons into find events on the bus, and shows
 * the outcome that is passed back in through the update methods. It keeps no copy of the query or
 * the options: the elements themselves are the state, read afresh for each request. Opening and
 * closing change the bar and its toggle button together.
 */
import type { ViewerConfiguration } from '@viewer/core/getViewerConfiguration'
import type { FindRequest, MatchesCount } from '../ViewerEvents'
import { FindState } from '../viewerComponents'
import type { ChromeContext } from './ChromeContext'
import { isHidden, setExpanded, setHidden } from './elementStates'

const NO_MATCHES = { current: 0, total: 0 }

/** The search field with its options. The library's find controller does the searching. */
export class FindBar {
  readonly #items: ViewerConfiguration['findBar']
  readonly #context: ChromeContext

  constructor(items: ViewerConfiguration['findBar'], context: ChromeContext) {
    this.#items = items
    this.#context = context
    const { signal } = context
    items.toggleButton.addEventListener('click', () => (this.opened ? this.close() : this.open()), { signal })
    items.findField.addEventListener('input', () => this.#find(''), { signal })
    items.findPreviousButton.addEventListener('click', () => this.findAgain(true), { signal })
    items.findNextButton.addEventListener('click', () => this.findAgain(false), { signal })
    items.bar.addEventListener('keydown', this.#onKeyDown, { signal })
    // Each option sends its own request type, so the receiver can tell a changed option from a
    // changed query.
    const options: [HTMLInputElement, FindRequest['type']][] = [
      [items.highlightAllCheckbox, 'highlightallchange'],
      [items.caseSensitiveCheckbox, 'casesensitivitychange'],
      [items.entireWordCheckbox, 'entirewordchange'],
      [items.matchDiacriticsCheckbox, 'diacriticmatchingchange'],
    ]
    for (const [checkbox, type] of options) checkbox.addEventListener('change', () => this.#find(type), { signal })
  }

  get opened() {
    return !isHidden(this.#items.bar)
  }

  open() {
    setHidden(this.#items.bar, false)
    setExpanded(this.#items.toggleButton, true)
    // Selects the previous query, so that typing replaces it.
    this.#items.findField.select()
    this.#items.findField.focus()
  }

  close() {
    // Closing a closed bar, say by a call from outside, must not send findbarclose again.
    if (!this.opened) return
    setHidden(this.#items.bar, true)
    setExpanded(this.#items.toggleButton, false)
    this.#context.eventBus.dispatch('findbarclose', { source: this })
  }

  findAgain(backwards: boolean) {
    this.#find('again', backwards)
  }

  /**
   * Clears the message, the busy and invalid marks and the count; the query and the options stay.
   */
  reset() {
    this.updateUIState(FindState.FOUND, false, NO_MATCHES)
  }

  /**
   * The message depends on state and direction: WRAPPED while searching backwards says the top was
   * reached, WRAPPED forwards the bottom, and NOT_FOUND has its own text whatever the direction.
   * In other states the message is emptied, so an old one does not linger.
   */
  updateUIState(state: number, backwards: boolean, matchesCount: MatchesCount) {
    const { findField, findMsg } = this.#items
    const notFound = state === FindState.NOT_FOUND
    const wrapped = state === FindState.WRAPPED
    const message = notFound ? 'find_not_found' : backwards ? 'find_reached_top' : 'find_reached_bottom'
    findMsg.textContent = notFound || wrapped ? this.#context.l10n.format(message) : ''
    findField.setAttribute('aria-invalid', String(notFound))
    findField.setAttribute('aria-busy', String(state === FindState.PENDING))
    this.updateResultsCount(matchesCount)
  }

  /**
   * Also called by itself when only the count changes. A total of 0 shows no text rather than a
   * count of zero.
   */
  updateResultsCount({ current, total }: MatchesCount) {
    const text = total > 0 ? this.#context.l10n.format('find_match_count', { current, total }) : ''
    this.#items.findResultsCount.textContent = text
  }

  readonly #onKeyDown = (event: KeyboardEvent) => {
    // While an input method composes, Enter and Escape belong to it.
    if (event.isComposing) return
    if (event.key === 'Escape') this.close()
    // Enter counts only in the text field, since on a focused button it already means a click.
    // With Shift it searches backwards.
    if (event.key === 'Enter' && event.target === this.#items.findField) this.findAgain(event.shiftKey)
  }

  /**
   * Sends the complete request every time, whichever control caused it, so the receiver needs no
   * earlier one to fill gaps.
   */
  #find(type: FindRequest['type'], findPrevious = false) {
    const items = this.#items
    this.#context.eventBus.dispatch('find', {
      source: this,
      type,
      query: items.findField.value,
      caseSensitive: items.caseSensitiveCheckbox.checked,
      entireWord: items.entireWordCheckbox.checked,
      highlightAll: items.highlightAllCheckbox.checked,
      matchDiacritics: items.matchDiacriticsCheckbox.checked,
      findPrevious,
    })
  }
}
