/**
 * Who double-clicks a button wants what it opens. The second click would land on the new dialog's own buttons, or
 * beside the dialog, which closes it. An Enter key that is held down repeats in the same way, and would answer the
 * question that it has asked. Stays for the page's life.
 */
export function ignoreSecondClicks(): void {
  /** The dialog in which the latest first click or key press was, if any. */
  let origin: Element | null = null
  const judge = (event: MouseEvent | KeyboardEvent) => {
    const dialog = event.target instanceof Element ? event.target.closest('.el-overlay') : null
    const isRepeated = event instanceof KeyboardEvent ? event.repeat : event.detail > 1
    if (!isRepeated) origin = dialog
    else if (dialog && dialog !== origin) {
      event.stopPropagation()
      // a press would also take the focus from the dialog's first field
      event.preventDefault()
    }
  }
  document.addEventListener('mousedown', judge, { capture: true })
  document.addEventListener('click', judge, { capture: true })
  document.addEventListener('keydown', judge, { capture: true })
}
