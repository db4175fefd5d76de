import { asLibraryClass } from '../library/asLibraryClass'
import { AttachmentViewer } from '../library/chrome/AttachmentViewer'
import type { ChromeContext } from '../library/chrome/ChromeContext'
import { CursorTools } from '../library/chrome/CursorTools'
import { DocumentProperties } from '../library/chrome/DocumentProperties'
import { ErrorBar } from '../library/chrome/ErrorBar'
import { FindBar } from '../library/chrome/FindBar'
import { LayerViewer } from '../library/chrome/LayerViewer'
import { OutlineViewer } from '../library/chrome/OutlineViewer'
import { OverlayManager } from '../library/chrome/OverlayManager'
import { PasswordPrompt } from '../library/chrome/PasswordPrompt'
import { PresentationMode } from '../library/chrome/PresentationMode'
import { RenderingQueue } from '../library/chrome/RenderingQueue'
import { SecondaryToolbar } from '../library/chrome/SecondaryToolbar'
import { SidebarResizer } from '../library/chrome/SidebarResizer'
import { ThumbnailViewer } from '../library/chrome/ThumbnailViewer'
import { Toolbar } from '../library/chrome/Toolbar'
import { FindController } from '../library/FindController'
import { AnnotationEditorType, AnnotationMode } from '../library/pdfLibrary'
import { PDFHistory, PDFLinkService, PDFScriptingManager, type PDFViewerOptions } from '../library/viewerComponents'
import { hideFarImages } from './hideFarImages'
import { getScriptingDocProperties } from './metadata'
import { saveAttachment } from './saving'
import type { ViewerApplication } from './ViewerApplication'

type LibraryPart<Name extends keyof PDFViewerOptions> = NonNullable<PDFViewerOptions[Name]>

/** Makes the components of a viewer, all on its own bus and elements, and stores them in its fields. */
export function createComponents(app: ViewerApplication) {
  const { appConfig, AppOptions: options, externalServices } = app
  const { mainContainer, sidebar } = appConfig
  const context: ChromeContext = { eventBus: app.eventBus, l10n: app.l10n, signal: app.lifetime }
  const eventBus = asLibraryClass<LibraryPart<'eventBus'>>(app.eventBus)

  app.overlayManager = new OverlayManager()
  app.errorBar = new ErrorBar(appConfig.errorWrapper, app.lifetime)
  app.loadingBar.hide()
  app.pdfRenderingQueue = new RenderingQueue()
  app.pdfRenderingQueue.onIdle = () => app._cleanup()
  app.pdfLinkService = new PDFLinkService({
    eventBus,
    externalLinkTarget: options.get('externalLinkTarget'),
    externalLinkRel: options.get('externalLinkRel'),
    ignoreDestinationZoom: options.get('ignoreDestinationZoom'),
  })
  const linkService = app.pdfLinkService
  app.downloadManager = externalServices.createDownloadManager()
  app.findController = new FindController({ linkService, eventBus })
  app.pdfScriptingManager = new PDFScriptingManager({
    eventBus,
    externalServices: {
      createScripting: () =>
        externalServices.createScripting({
          sandboxBundleSrc: options.get('sandboxBundleSrc'),
          wasmUrl: `${app._assetsUrl}wasm/`,
        }),
    },
    docProperties: getScriptingDocProperties.bind(null, app),
  })

  const viewerOptions = {
    container: mainContainer,
    viewer: appConfig.viewerContainer,
    eventBus,
    linkService,
    renderingQueue: asLibraryClass<LibraryPart<'renderingQueue'>>(app.pdfRenderingQueue),
    l10n: asLibraryClass<LibraryPart<'l10n'>>(app.l10n),
    downloadManager: app.downloadManager,
    findController: app.findController,
    scriptingManager: options.get('enableScripting') ? app.pdfScriptingManager : undefined,
    textLayerMode: options.get('textLayerMode'),
    imageResourcesPath: options.get('imageResourcesPath'),
    enablePrintAutoRotate: options.get('enablePrintAutoRotate'),
    enablePermissions: options.get('enablePermissions'),
    maxCanvasPixels: options.get('maxCanvasPixels'),
    abortSignal: app.lifetime,
    // The viewer brings an annotation layer of its own.
    annotationMode: AnnotationMode.DISABLE,
    annotationEditorMode: AnnotationEditorType.DISABLE,
    enableAutoLinking: false,
    // The browser marks what is selected in the text layer.
    enableSelectionRendering: false,
    // The engine draws whole pages; with these on, the library asks for parts of one at high zooms.
    enableDetailCanvas: false,
    capCanvasAreaFactor: -1,
  }
  const pdfViewer = app.createPDFViewer(viewerOptions)
  app.pdfViewer = pdfViewer
  app.pdfRenderingQueue.setViewer(pdfViewer)
  linkService.setViewer(pdfViewer)
  app.pdfScriptingManager.setViewer(pdfViewer)
  hideFarImages(app)

  app.pdfThumbnailViewer = new ThumbnailViewer(sidebar.thumbnailView, app.pdfRenderingQueue, linkService, context)
  app.pdfRenderingQueue.setThumbnailViewer(app.pdfThumbnailViewer)
  if (!app.isViewerEmbedded && !options.get('disableHistory')) {
    app.pdfHistory = new PDFHistory({ linkService, eventBus })
    linkService.setHistory(app.pdfHistory)
  }
  if (!app.supportsIntegratedFind) app.findBar = new FindBar(appConfig.findBar, context)
  app.pdfDocumentProperties = new DocumentProperties(appConfig.documentProperties, app.overlayManager, context)
  app.pdfCursorTools = new CursorTools(mainContainer, options.get('cursorToolOnLoad'), context)
  app.toolbar = new Toolbar(appConfig.toolbar, context)
  app.secondaryToolbar = new SecondaryToolbar(appConfig.secondaryToolbar, context)
  if (app.supportsFullscreen) app.pdfPresentationMode = new PresentationMode(mainContainer, pdfViewer, context)
  app.passwordPrompt = new PasswordPrompt(appConfig.passwordOverlay, app.overlayManager, context)
  app.pdfOutlineViewer = new OutlineViewer(sidebar.outlineView, linkService, context)
  const saveFile = (id: string, filename: string) => void saveAttachment(app, id, filename)
  app.pdfAttachmentViewer = new AttachmentViewer(sidebar.attachmentsView, saveFile, context)
  app.pdfLayerViewer = new LayerViewer(sidebar.layersView, context)
  app.pdfSidebar = app.createSidebar({
    ...context,
    elements: sidebar,
    pdfViewer,
    pdfThumbnailViewer: app.pdfThumbnailViewer,
  })
  app.pdfSidebar.onToggled = () => app.forceRendering()
  app.pdfSidebarResizer = new SidebarResizer(appConfig.sidebarResizer, context)
}
