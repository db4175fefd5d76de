import type { ViewerEventBus } from '@viewer/core/library/ViewerEventBus'
import type { ViewerEvents } from '@viewer/core/library/ViewerEvents'
import type { PdfViewerApp } from '../PdfViewerApp'
import type { DocumentId } from './DataStore'
import type { DocumentEntry } from './DocumentEntry'

/** From the container's name of an event to the viewer's. */
const DOCUMENT_EVENTS = {
  'annotation-click': 'annot-click',
  'annotation-mouseenter': 'annot-mouseenter',
  'annotation-mousedown': 'annot-mousedown',
  'annotation-table-cell-active': 'annot-table-cell-active',
  pagechanging: 'pagechanging',
  pagerendered: 'pagerendered',
  pagerender: 'pagerender',
  pagesloaded: 'pagesloaded',
  resize: 'resize',
  pagesinit: 'pagesinit',
  documentinit: 'documentinit',
  pagenumberchanged: 'pagenumberchanged',
} as const

const FIND_EVENTS = ['find', 'findbarclose'] as const

type DocumentEvents = {
  [Name in keyof typeof DOCUMENT_EVENTS]: {
    data: ViewerEvents[(typeof DOCUMENT_EVENTS)[Name]]
    docId: DocumentId
    document: DocumentEntry
  }
}

type FindEvents = { [Name in (typeof FIND_EVENTS)[number]]: { data: ViewerEvents[Name]; app: PdfViewerApp } }

/** The events of the container's viewers, each with the document or the viewer that it comes from. */
export type ContainerEvents = DocumentEvents & FindEvents

export function forwardEvents(app: PdfViewerApp, document: DocumentEntry, bus: ViewerEventBus<ContainerEvents>): void {
  // Each name gets the payload of its own event, which the compiler cannot follow through a loop.
  const target: { dispatch(name: string, payload: object): void } = bus
  for (const [name, viewerName] of Object.entries(DOCUMENT_EVENTS)) {
    app.addEventListener(viewerName, (data) => target.dispatch(name, { data, docId: document.id, document }))
  }
  for (const name of FIND_EVENTS) app.addEventListener(name, (data) => target.dispatch(name, { data, app }))
}
