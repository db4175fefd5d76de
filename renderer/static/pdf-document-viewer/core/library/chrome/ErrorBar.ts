/*
 * Shows an error message with optional details that two buttons unfold and fold. Each new error
 * replaces the last one and starts folded, and hiding the bar leaves its texts in place.
 */
import type { ViewerConfiguration } from '@viewer/core/getViewerConfiguration'

/** The bar over the pages that tells what went wrong. */
export class ErrorBar {
  readonly #items: ViewerConfiguration['errorWrapper']

  constructor(items: ViewerConfiguration['errorWrapper'], signal: AbortSignal) {
    this.#items = items
    items.closeButton.addEventListener('click', () => this.hide(), { signal })
    items.moreInfoButton.addEventListener('click', () => this.#showDetails(true), { signal })
    items.lessInfoButton.addEventListener('click', () => this.#showDetails(false), { signal })
  }

  show(message: string, details = '') {
    const { container, errorMessage, errorMoreInfo } = this.#items
    errorMessage.textContent = message
    errorMoreInfo.value = details
    // Must follow the new details: whether the button for more is offered depends on the text now
    // in that field.
    this.#showDetails(false)
    container.hidden = false
  }

  hide() {
    this.#items.container.hidden = true
  }

  #showDetails(shown: boolean) {
    const { errorMoreInfo, moreInfoButton, lessInfoButton } = this.#items
    errorMoreInfo.hidden = !shown
    lessInfoButton.hidden = !shown
    moreInfoButton.hidden = shown || !errorMoreInfo.value
  }
}
