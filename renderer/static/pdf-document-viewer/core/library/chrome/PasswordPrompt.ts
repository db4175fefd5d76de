/*
 * Shows the password dialog and turns the user's response into a promise. `ask` opens the overlay
 * and keeps the promise's resolver; the buttons, Enter and the overlay manager's cancelling all
 * end in `#finish`, which closes the dialog and resolves.
 */
import type { ViewerConfiguration } from '@viewer/core/getViewerConfiguration'
import type { ChromeContext } from './ChromeContext'
import type { OverlayManager } from './OverlayManager'

/** Asks for the password of a protected document. */
export class PasswordPrompt {
  readonly #items: ViewerConfiguration['passwordOverlay']
  readonly #overlayManager: OverlayManager
  readonly #context: ChromeContext
  /**
   * Set only while a question is open, so finishing without one resolves nothing.
   */
  #answer: ((password: string | null) => void) | null = null

  constructor(items: ViewerConfiguration['passwordOverlay'], overlayManager: OverlayManager, context: ChromeContext) {
    this.#items = items
    this.#overlayManager = overlayManager
    this.#context = context
    const { signal } = context
    items.submitButton.addEventListener('click', this.#submit, { signal })
    items.cancelButton.addEventListener('click', this.#cancel, { signal })
    items.input.addEventListener('keydown', this.#onKeyDown, { signal })
  }

  /** Resolves with the password, or with null when the user gives up. */
  ask(lastWasWrong: boolean): Promise<string | null> {
    const { container, label, input } = this.#items
    label.textContent = this.#context.l10n.format(lastWasWrong ? 'password_invalid' : 'password_label')
    input.setAttribute('aria-invalid', String(lastWasWrong))
    input.setAttribute('aria-label', label.textContent)
    this.#overlayManager.open(container, this.#cancel)
    return new Promise((resolve) => {
      this.#answer = resolve
    })
  }

  readonly #submit = () => {
    // An empty field is no answer: the dialog stays open.
    if (this.#items.input.value) this.#finish(this.#items.input.value)
  }

  readonly #cancel = () => this.#finish(null)

  readonly #onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.isComposing) return
    // Closing hands the focus back, and the key must not press the button that gets it.
    event.preventDefault()
    this.#submit()
  }

  #finish(password: string | null) {
    // The password must not linger in the field for the next question; the caller has already
    // passed it as an argument.
    this.#items.input.value = ''
    this.#overlayManager.close(this.#items.container)
    this.#answer?.(password)
    // Code awaiting the answer runs only after this method has ended, so a new `ask` from there
    // does not lose its resolver here.
    this.#answer = null
  }
}
