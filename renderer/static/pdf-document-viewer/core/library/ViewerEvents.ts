import type { PageView } from './PageView'
import type { OptionalContentConfig } from './viewerComponents'

/** Where the view stands: the first visible page and the PDF point at the container's top left corner. */
export interface ViewLocation {
  pageNumber: number
  /** A percentage, or the name of a preset such as "page-width". */
  scale: number | string
  top: number
  left: number
  rotation: number
  /** The position as an address fragment, "#" included. */
  pdfOpenParams: string
}

export interface MatchesCount {
  current: number
  total: number
}

export interface FindRequest {
  /** Empty for a changed query. */
  type: '' | 'again' | 'highlightallchange' | 'casesensitivitychange' | 'entirewordchange' | 'diacriticmatchingchange'
  /** A phrase, or words of which each is a match. */
  query: string | string[]
  caseSensitive: boolean
  entireWord: boolean
  highlightAll: boolean
  matchDiacritics: boolean
  findPrevious: boolean
}

type From<Data = object> = Data & { source?: unknown }

export interface PageViewEvent {
  source: PageView
  pageNumber: number
}

/** Requests that carry nothing but their name; each has a button in one of the toolbars. */
export type ViewerCommand =
  | 'presentationmode'
  | 'openfile'
  | 'print'
  | 'download'
  | 'save'
  | 'firstpage'
  | 'lastpage'
  | 'nextpage'
  | 'previouspage'
  | 'zoomin'
  | 'zoomout'
  | 'zoomreset'
  | 'rotatecw'
  | 'rotateccw'
  | 'documentproperties'

/** The events of a viewer's application bus. The layers above add theirs by augmenting this interface. */
export interface ViewerEvents extends Record<ViewerCommand, From> {
  documentinit: From
  documentloaded: From
  documenterror: From<{ message: string; reason: unknown }>
  metadataloaded: From
  pagesinit: From
  pagesloaded: From<{ pagesCount: number }>
  pagesdestroy: From
  pagerender: PageViewEvent
  pagerendered: PageViewEvent & { cssTransform: boolean; timestamp: number; error: unknown }
  textlayerrendered: PageViewEvent & { error: unknown }
  annotationlayerrendered: PageViewEvent & { error: unknown }
  thumbnailrendered: From<{ pageNumber: number; pdfPage: unknown }>
  pagechanging: From<{ pageNumber: number; pageLabel: string | null; previous: number }>
  scalechanging: From<{ scale: number; presetValue?: string }>
  rotationchanging: From<{ pagesRotation: number; pageNumber: number }>
  updateviewarea: From<{ location: ViewLocation }>
  resize: From
  hashchange: From<{ hash: string }>
  beforeprint: From
  afterprint: From
  updatefromsandbox: From<{ detail: unknown }>
  pagenumberchanged: From<{ value: string | number }>
  scalechanged: From<{ value?: string | number }>
  switchscrollmode: From<{ mode: number }>
  scrollmodechanged: From<{ mode: number }>
  switchspreadmode: From<{ mode: number }>
  spreadmodechanged: From<{ mode: number }>
  switchcursortool: From<{ tool: number }>
  cursortoolchanged: From<{ tool: number }>
  presentationmodechanged: From<{ state: number }>
  sidebarviewchanged: From<{ view: number }>
  pagemode: From<{ mode: string }>
  namedaction: From<{ action: string }>
  outlineloaded: From<{ count: number }>
  attachmentsloaded: From<{ count: number }>
  layersloaded: From<{ count: number }>
  toggleoutlinetree: From
  currentoutlineitem: From
  resetlayers: From
  optionalcontentconfig: From<{ promise: Promise<OptionalContentConfig> }>
  optionalcontentconfigchanged: From<{ promise: Promise<OptionalContentConfig> }>
  find: From<FindRequest>
  findbarclose: From
  findfromurlhash: From<{ query: string | string[] }>
  updatefindmatchescount: From<{ matchesCount: MatchesCount }>
  updatefindcontrolstate: From<{ state: number; previous: boolean; matchesCount: MatchesCount }>
  fileinputchange: From<{ fileInput: { files: FileList | null } }>
}
