import type { PdfViewerApp } from '../PdfViewerApp'
import type { Extension } from './Extension'

/** A hook that fails keeps neither the other extensions nor the viewer from opening or closing. */
export function notifyExtensions(extensions: Iterable<Extension>, callHook: (extension: Extension) => void): void {
  for (const extension of [...extensions]) {
    try {
      callHook(extension)
    } catch (error) {
      console.error(`The extension "${extension.name}" failed`, error)
    }
  }
}

/** Where two extensions have one name the later stays, though both hear of the creation. */
export function registerExtensions(app: PdfViewerApp, extensions: readonly Extension[]): void {
  notifyExtensions(extensions, (extension) => {
    app.extensionsMap.set(extension.name, extension)
    extension.onAppCreated?.(app)
  })
}

export function announceDocument(app: PdfViewerApp): void {
  app.viewerReady.resolve(true)
  notifyExtensions(app.extensionsMap.values(), (extension) => extension.onDocCreated?.(app))
}

export function installExtension(app: PdfViewerApp, extension: Extension & Required<Pick<Extension, 'install'>>): void {
  if (app.extensionsMap.has(extension.name)) {
    console.error('this extension is installed')
    return
  }
  extension.install(app)
  app.extensionsMap.set(extension.name, extension)
  // A document that is still to be shown is announced to it together with the others.
  if (!app.isInitialViewSet) return
  queueMicrotask(() => {
    if (app.isInitialViewSet && !app.destroyed) notifyExtensions([extension], () => extension.onDocCreated?.(app))
  })
}
