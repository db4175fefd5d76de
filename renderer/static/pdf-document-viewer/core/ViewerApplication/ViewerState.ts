import type { AttachmentViewer } from '../library/chrome/AttachmentViewer'
import type { CursorTools } from '../library/chrome/CursorTools'
import type { DocumentProperties } from '../library/chrome/DocumentProperties'
import type { ErrorBar } from '../library/chrome/ErrorBar'
import type { FindBar } from '../library/chrome/FindBar'
import { NullL10n } from '../library/chrome/L10n'
import type { LayerViewer } from '../library/chrome/LayerViewer'
import type { OutlineViewer } from '../library/chrome/OutlineViewer'
import type { OverlayManager } from '../library/chrome/OverlayManager'
import type { PasswordPrompt } from '../library/chrome/PasswordPrompt'
import type { Preferences } from '../library/chrome/Preferences'
import type { PresentationMode } from '../library/chrome/PresentationMode'
import type { PrintService } from '../library/chrome/PrintService'
import type { RenderingQueue } from '../library/chrome/RenderingQueue'
import type { DocumentInfo, DocumentMetadata } from '../library/chrome/readDocumentMetadata'
import type { SecondaryToolbar } from '../library/chrome/SecondaryToolbar'
import type { Sidebar } from '../library/chrome/Sidebar'
import type { SidebarResizer } from '../library/chrome/SidebarResizer'
import type { ThumbnailViewer } from '../library/chrome/ThumbnailViewer'
import type { Toolbar } from '../library/chrome/Toolbar'
import type { ViewHistory } from '../library/chrome/ViewHistory'
import type { DocumentLoadingTask } from '../library/DocumentLoadingTask'
import type { PDFDocumentProxy } from '../library/pdfLibrary'
import type {
  DownloadManager,
  PDFFindController,
  PDFHistory,
  PDFLinkService,
  PDFScriptingManager,
  PDFViewer,
} from '../library/viewerComponents'
import { createCapability } from '../viewerUtils'

/** The fields of a viewer application, with their start values. */
export class ViewerState {
  readonly _initializedCapability = createCapability()
  isViewerEmbedded = false
  preferences: Preferences | null = null
  l10n = NullL10n
  /** The unbinding of the bus and of the window; null while they are not bound. */
  _boundEvents: Record<'bus' | 'window', AbortController | null> = { bus: null, window: null }
  /** The part of a zoom step that the wheel has turned so far. */
  _wheelUnusedTicks = 0
  /** The folder of the library's character maps and fonts; empty when unknown. */
  _assetsUrl = ''

  // The components; null until initialisation has made them.
  overlayManager: OverlayManager | null = null
  errorBar: ErrorBar | null = null
  pdfRenderingQueue: RenderingQueue | null = null
  pdfLinkService: PDFLinkService | null = null
  downloadManager: DownloadManager | null = null
  findController: PDFFindController | null = null
  pdfScriptingManager: PDFScriptingManager | null = null
  pdfViewer: PDFViewer | null = null
  pdfThumbnailViewer: ThumbnailViewer | null = null
  pdfHistory: PDFHistory | null = null
  findBar: FindBar | null = null
  pdfDocumentProperties: DocumentProperties | null = null
  pdfCursorTools: CursorTools | null = null
  toolbar: Toolbar | null = null
  secondaryToolbar: SecondaryToolbar | null = null
  pdfPresentationMode: PresentationMode | null = null
  passwordPrompt: PasswordPrompt | null = null
  pdfOutlineViewer: OutlineViewer | null = null
  pdfAttachmentViewer: AttachmentViewer | null = null
  pdfLayerViewer: LayerViewer | null = null
  pdfSidebar: Sidebar | null = null
  pdfSidebarResizer: SidebarResizer | null = null

  // The open document.
  pdfLoadingTask: DocumentLoadingTask | null = null
  pdfDocument: PDFDocumentProxy | null = null
  /** Aborts when the document that is open, or being opened, is closed. */
  _documentLifetime = new AbortController()
  /** Counts the calls of `open` and `close`, so that of several in a row the last one wins. */
  _requestCount = 0
  /** The closing that calls of `open` are waiting for. */
  _pendingClose: Promise<void> | null = null
  url = ''
  baseUrl = ''
  _downloadUrl = ''
  initialBookmark: string | null = null
  initialRotation: number | null = null
  isInitialViewSet = false
  downloadComplete = false
  store: ViewHistory | null = null
  documentInfo: DocumentInfo | null = null
  metadata: DocumentMetadata['metadata'] = null
  _contentDispositionFilename: string | null = null
  _contentLength: number | null = null
  _fellback = false
  _saveInProgress = false
  _annotationStorageModified = false
  printService: PrintService | null = null
}
