/**
 * While an input method spells a word, the keys are its own: Escape takes the word back, and the arrows choose among
 * the candidates. Heard by the page they would close a dialog with all that was typed into it, or go to another
 * difference. Stays for the page's life.
 */
export function leaveKeysToInputMethods(): void {
  const judge = (event: KeyboardEvent) => {
    // Some browsers end the composition before they send the key that ends it. Its code still tells.
    if (event.isComposing || event.keyCode === 229) event.stopPropagation()
  }
  document.addEventListener('keydown', judge, { capture: true })
}
