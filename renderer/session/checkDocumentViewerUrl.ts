/** A viewer wants a complete address: one below the page's root gets the page's origin. */
export function checkDocumentViewerUrl(address: string): string {
  return /^(?:blob|http)/.test(address) ? address : location.origin + address
}
