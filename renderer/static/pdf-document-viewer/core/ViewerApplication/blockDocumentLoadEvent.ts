/** Some hosts let a page hold back its "load" event until the document is shown. */
export function blockDocumentLoadEvent(blocked: boolean) {
  if ('blockUnblockOnload' in document && typeof document.blockUnblockOnload === 'function') {
    document.blockUnblockOnload(blocked)
  }
}
