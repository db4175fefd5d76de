import { notifyExtensions } from '../extensions/extensionHooks'
import type { PdfViewerApp } from '../PdfViewerApp'
import { discardAnnotations } from './documents'

/** All that can be seen is gone when this returns, so the container can take a new viewer at once. */
export async function destroyViewer(app: PdfViewerApp): Promise<void> {
  app.destroyed = true
  app.widgetMenu?.destroy()
  app.UIManager.destroy()
  discardAnnotations(app)
  app.sidebarManager.destroy()
  app.clearUnusedDoms()
  app.customAnnotClassMap.clear()
  app.customAnnotConfigMap.clear()
  app.customOperations = {}
  app.dispose()
  await app.close()
  notifyExtensions(app.extensionsMap.values(), (extension) => extension.onAppDestroyed?.())
  app.extensionsMap.clear()
}

export function clearUnusedDoms({ appConfig, loadingBar }: PdfViewerApp): void {
  for (const element of [loadingBar.bar, appConfig.sidebar.outerContainer, appConfig.printContainer]) element.remove()
}
