/**
 * Loads the viewer's code for later use. It goes by its largest parts, with a `pause` in between: run in one task, they
 * would hold up the page for long enough to be felt.
 */
export async function preloadViewer(pause: () => Promise<unknown>): Promise<void> {
  await import('./core/library/pdfLibrary')
  await pause()
  await import('./core/library/viewerComponents')
  await pause()
  await import('./application/createViewer')
}
