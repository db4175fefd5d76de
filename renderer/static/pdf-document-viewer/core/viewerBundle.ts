// The entry of the viewer's core: loading it brings the style sheet and the icons into the page.
import './styles/viewer.css'
import { initManager } from './appManager'
import { viewerStartup } from './icons/viewerStartup'
import { blockDocumentLoadEvent } from './ViewerApplication/blockDocumentLoadEvent'

export { getActiveApp } from './appManager'
export { GlobalAppOptions } from './GlobalAppOptions'
export { getViewerConfiguration, type ViewerConfiguration } from './getViewerConfiguration'
export { NullL10n } from './library/chrome/L10n'
export { MAX_SCALE, MIN_SCALE } from './library/chrome/scaleLimits'
export { EventBus } from './library/EventBus'
export { AnnotationLayerBuilder, PDFViewer } from './library/viewerComponents'
export { ViewerApplication } from './ViewerApplication/ViewerApplication'
export { viewerTemplate } from './viewerTemplate'

export const appManager = initManager(['mousemove', 'click', 'mousedown', 'touchstart'])

viewerStartup()
blockDocumentLoadEvent(true)
