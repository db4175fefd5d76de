import { PREFERENCES_KEY, VIEW_HISTORY_KEY } from '@viewer/core/viewerUtils'
import { createViewer, type PdfViewerApp, type ViewerAppOptions } from '@viewer/index'
import { type Ref, watch } from 'vue'

interface ViewerSource {
  area: Readonly<Ref<HTMLElement | null>>
  pdfUrl: () => string
  options: () => ViewerAppOptions
  /** The signal ends with the document. */
  onReady(app: PdfViewerApp, signal: AbortSignal): void
  /** The viewer shows the reason itself. */
  onFailure(): void
}

/** Keeps one viewer application in the area: a new one for every address, none without an address. */
export function useViewerApp({ area, pdfUrl, options, onReady, onFailure }: ViewerSource): void {
  watch(
    [area, pdfUrl],
    async ([parent, address], _, onCleanup) => {
      if (!parent || !address) return
      // Every document opens at its top, at the comparison's zoom.
      localStorage.removeItem(VIEW_HISTORY_KEY)
      localStorage.removeItem(PREFERENCES_KEY)

      // An element of its own, since the application before it is still being taken down.
      const host = parent.appendChild(document.createElement('div'))
      const app = createViewer(host, options())
      const lifetime = new AbortController()
      onCleanup(() => {
        lifetime.abort()
        app.destroy()
        host.remove()
      })

      app.eventBus.on('documenterror', onFailure, { signal: lifetime.signal })
      await app.readyPromise
      if (!lifetime.signal.aborted) onReady(app, lifetime.signal)
    },
    { flush: 'post' },
  )
}
