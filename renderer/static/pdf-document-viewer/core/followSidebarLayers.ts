import type { DocumentLayer } from '@engine/commands/results'
import type { EngineViewerApp } from './EngineViewerApp'
import type { ViewerApplication } from './ViewerApplication/ViewerApplication'

type LayeredApp = ViewerApplication & Omit<EngineViewerApp, 'layers'> & { layers: DocumentLayer[] | null }

/** Draws the pages again with these layers, those in sight first. */
export function showLayers(app: LayeredApp, layers: DocumentLayer[] | null) {
  app.layers = layers
  app.imageCache.clear()
  app.pdfThumbnailViewer?.redraw()
  app.pdfViewer?.refresh()
}

/** The sidebar's checkboxes change the library's layers. This makes the engine, which draws the pages, follow them. */
export function followSidebarLayers(app: LayeredApp) {
  async function follow() {
    const transport = app.tormelTransport
    if (!transport) return
    const [config, layers] = await Promise.all([app.pdfViewer?.optionalContentConfigPromise, transport.getDocLayers()])
    if (transport.closed) return
    // Engine and library know a layer by its object number; the library writes it as a reference.
    const chosen = layers.map((layer) => ({
      ...layer,
      visible: config?.getGroup(`${layer.id}R`)?.visible ?? layer.visible,
    }))
    showLayers(app, chosen)
  }

  const onChange = () => follow().catch((reason) => app._otherError(app.l10n.format('rendering_error'), reason))
  app.eventBus._on('optionalcontentconfigchanged', onChange, { signal: app.lifetime })
}
