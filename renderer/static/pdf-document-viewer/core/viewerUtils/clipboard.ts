/** Does not wait for the write; a failure is only logged. */
export function copyTextToClipboard(text?: string | null): void {
  if (!text) return
  // pages served over plain HTTP have no asynchronous clipboard
  if (!navigator.clipboard) {
    copyThroughSelection(text)
    return
  }
  const item = new ClipboardItem({ 'text/plain': new Blob([text], { type: 'text/plain' }) })
  navigator.clipboard.write([item]).catch((error: unknown) => console.error(error))
}

function copyThroughSelection(text: string): void {
  const selection = getSelection()
  const holder = document.createElement('pre')
  holder.textContent = text
  selection?.removeAllRanges()
  document.body.append(holder)
  const range = document.createRange()
  range.selectNodeContents(holder)
  selection?.addRange(range)
  document.execCommand('copy')
  selection?.removeAllRanges()
  holder.remove()
}
