import DOMPurify from 'dompurify'

/** An element that nobody sees, holding the text as the copy command should find it. */
function hiddenCarrier(text: string): HTMLElement {
  // a parsed document is inert: it runs no script and loads nothing
  const parsed = new DOMParser().parseFromString(`<body>${text}`, 'text/html').body
  const hasMarkup = parsed.childElementCount > 0
  const carrier = document.createElement(hasMarkup ? 'div' : 'textarea')
  carrier.style.cssText = 'position: fixed; top: 0; z-index: -999; pointer-events: none; opacity: 0'
  carrier.append((hasMarkup ? DOMPurify.sanitize(text, { RETURN_DOM_FRAGMENT: true }) : parsed.textContent) ?? '')
  return carrier
}

/** The way for pages outside a secure context, which have no clipboard interface. */
function copyBySelection(text: string): boolean {
  const focused = document.activeElement
  const carrier = document.body.appendChild(hiddenCarrier(text))
  try {
    if (carrier instanceof HTMLTextAreaElement) carrier.select()
    else getSelection()?.selectAllChildren(carrier)
    return document.execCommand('copy')
  } finally {
    getSelection()?.removeAllRanges()
    carrier.remove()
    // selecting in a text area has taken the focus
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true })
  }
}

/** Answers whether the text is on the clipboard. Never rejects and shows nothing. */
export async function writeToClipboard(text: string): Promise<boolean> {
  try {
    if (!navigator.clipboard) return copyBySelection(text)
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    return false
  }
}
