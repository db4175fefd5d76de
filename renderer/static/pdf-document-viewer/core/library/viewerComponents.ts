// The viewer components read the library from a global that this first import sets.
import 'pdfjs-dist'

export type { OptionalContentConfig } from 'pdfjs-dist/types/src/display/optional_content_config'
export type { AnnotationLayerBuilderOptions } from 'pdfjs-dist/types/web/annotation_layer_builder'
export type { PDFViewerOptions } from 'pdfjs-dist/types/web/pdf_viewer'
export {
  AnnotationLayerBuilder,
  DownloadManager,
  FindState,
  LinkTarget,
  PDFFindController,
  PDFHistory,
  PDFLinkService,
  PDFPageView,
  PDFScriptingManager,
  PDFViewer,
  RenderingStates,
} from 'pdfjs-dist/web/pdf_viewer.mjs'
