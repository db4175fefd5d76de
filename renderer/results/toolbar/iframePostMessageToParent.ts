/** Tells the page that embeds this one. Its origin is the customer's and unknown here, so send nothing secret. */
export function iframePostMessageToParent(message: { event: string }): void {
  window.parent.postMessage(message, '*')
}
