// The viewer components read the library from a global that this first import sets.
import './pdfLibrary'

export {
  AnnotationLayerBuilder,
  DownloadManager,
  FindState,
  PDFFindController,
  PDFHistory,
  PDFLinkService,
  PDFPageView,
  PDFScriptingManager,
  PDFViewer,
  RenderingStates,
} from 'pdfjs-dist/legacy/web/pdf_viewer.mjs'
export type { OptionalContentConfig } from 'pdfjs-dist/types/src/display/optional_content_config'
export type { AnnotationLayerBuilderOptions } from 'pdfjs-dist/types/web/annotation_layer_builder'
export type { PDFViewerOptions } from 'pdfjs-dist/types/web/pdf_viewer'
