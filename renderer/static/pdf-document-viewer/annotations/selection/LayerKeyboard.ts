export const ARROW_KEYS = { R: 'ArrowRight', L: 'ArrowLeft', D: 'ArrowDown', U: 'ArrowUp' } as const

const SCROLLING_KEYS = [' ', 'PageUp', 'PageDown', 'Home', 'End']

/** How many selections listen on each layer. It can take the focus for as long as one does. */
const listenerCounts = new WeakMap<HTMLElement, number>()

export function isArrowKey({ key }: KeyboardEvent): boolean {
  return Object.values<string>(ARROW_KEYS).includes(key)
}

export function isCopyKey({ key, ctrlKey, metaKey }: KeyboardEvent): boolean {
  return key === 'c' && (ctrlKey || metaKey)
}

/** Whether the key would scroll the pages under a selection. */
export function isScrollingKey({ key }: KeyboardEvent): boolean {
  return SCROLLING_KEYS.includes(key)
}

/** Fields, comments and control bars lie in the layer too, and the keys pressed in them are theirs. */
function keepsItsKeys(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false
  const owners = 'input, textarea, select, .popup-container, .control-bar-container'
  return target.isContentEditable || target.closest(owners) !== null
}

/** Passes on the keys that are pressed on a page's annotation layer. */
export class LayerKeyboard {
  #layer: HTMLElement | null = null

  constructor(private readonly onKey: (event: KeyboardEvent) => void) {}

  /** Leaves the layer it listened on before: a page that has been out of sight for long comes back with a new one. */
  bind(layer?: HTMLElement | null): void {
    if (layer === this.#layer) return
    this.unbind()
    if (!layer) return
    this.#layer = layer
    listenerCounts.set(layer, (listenerCounts.get(layer) ?? 0) + 1)
    layer.tabIndex = -1
    layer.addEventListener('keydown', this.#listener)
  }

  /** Takes the keyboard, unless it has gone to a field since the press that led here. */
  focus(): void {
    if (!keepsItsKeys(document.activeElement)) this.#layer?.focus({ preventScroll: true })
  }

  unbind(): void {
    const layer = this.#layer
    if (!layer) return
    this.#layer = null
    layer.removeEventListener('keydown', this.#listener)
    const others = (listenerCounts.get(layer) ?? 1) - 1
    listenerCounts.set(layer, others)
    if (others) return
    layer.blur()
    layer.removeAttribute('tabindex')
  }

  readonly #listener = (event: KeyboardEvent): void => {
    if (!keepsItsKeys(event.target)) this.onKey(event)
  }
}
