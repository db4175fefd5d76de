import type { BookmarkRecord, CharStyle, DocumentLayer, IndexPair, PointColor } from '@engine/commands/results'
import type { ElementBlockInfo, PageRect } from '@engine/ElementBlockInfo'
import type { EngineAnnotationObjects } from '@engine/EngineAnnotationObjects'
import type { EngineConfig } from '@engine/EngineConfig'
import type { BookmarkNode } from './buildBookmarkTree'

/** Bytes [start, end) that the engine waits for. `sharedRange.ts` has both sides of the exchange. */
export interface RangeRequest {
  start: number
  end: number
  sab: SharedArrayBuffer
  cause: string
}

/** The byte ranges that one page needs. */
export interface PrefetchRequest {
  /** `end` is included. */
  ranges: { begin: number; end: number }[]
  /** From 1; 0 stands for the data that is needed before any page. */
  pageNumber: number
  cause: string
  /** The server answers one request with several ranges. */
  supportMultipleRange: boolean
  /** Absolute address that serves the page data. */
  pdfUrl: string
}

export interface EngineSettings {
  wasmPath: string
  isDesktopEnv?: boolean
  disableExternalFont?: boolean
}

export interface InitEngineData extends EngineSettings {
  rangeChunkSize: number
  /** The document's address. A relative one would count from the worker's script. */
  defaultUrl: string
}

export interface OpenDocumentChannelData {
  docId: string
  appOptions: { enableAutoRotateScannedPage?: boolean; apiDocId?: string; apiPrefix?: string }
  systemFontListURL?: string
  fontHostServer?: string
  wordsFileSrc?: string
}

export interface LoadDocumentData extends EngineSettings {
  /** The whole file or, with `isRangeSupported`, zeros of its length. */
  data: Uint8Array
  password: string
  isRangeSupported: boolean
  enableWordSegmentation: boolean
  enableLoadLinearizedPdf: boolean
  keepInvisibleText?: boolean
}

export interface PageImageRequest {
  /** Page index. */
  index: number
  /** Pixel size of the target canvas. */
  width: number
  height: number
  /** The view's rotation in degrees. */
  rotation: number
  devicePixelRatio: number
  layers?: DocumentLayer[] | null
  watermark?: number
  /**
   * For paper: the JSON text of `EngineAnnotationObjects` that the page has in this one image, in place of its own. On
   * the screen the viewer draws most of them itself.
   */
  annotations?: string
}

export interface NearPointRequest {
  /** Page index. */
  index: number
  x: number
  y: number
  xTolerance: number
  yTolerance: number
}

/** The characters [index, index + count) of a page. */
export interface CharRun {
  pageIndex: number
  index: number
  count: number
}

export interface FailureNotice {
  message: string
}

type PageIndex = number

interface Message<Data = undefined, Answer = void> {
  data: Data
  answer: Answer
}

/**
 * Everything that a viewer and its engine worker say to each other. The global channel runs between
 * "main" and "worker", a document's channel between its id and that id followed by "_worker".
 */
export interface EngineWorkerMessage {
  // Global channel, one-way.
  InitEngine: Message<InitEngineData>
  EngineReady: Message
  /** In place of EngineReady. The worker has ended: it answers nothing from here on. */
  EngineFailed: Message<FailureNotice>
  OpenDocumentChannel: Message<OpenDocumentChannelData>

  /** One-way on the global channel, for later documents; a request on the document channel, for the open one. */
  SetEngineConfig: Message<Partial<EngineConfig>>

  // Document channel, one-way.
  DocumentChannelReady: Message<null>
  LoadDocument: Message<LoadDocumentData>
  DocumentLoaded: Message<null>
  /** In place of DocumentLoaded. The worker has ended: it answers nothing from here on. */
  DocumentFailed: Message<FailureNotice>
  RequestSharedRange: Message<RangeRequest>

  // Document channel, requests that work before the document is open.
  /** `end` is excluded. */
  GetRange: Message<{ begin: number; end: number }, ArrayBuffer>
  PrefetchPageData: Message<PrefetchRequest>
  /** The worker ends after its answer. */
  DestroyDocument: Message

  // Document channel, requests to the open document.
  LoadWordDictionary: Message
  RenderPageImage: Message<PageImageRequest, ImageBitmap>
  IsScannedPage: Message<PageIndex, boolean>
  /** True asks for the flat list instead of the tree. */
  GetDocumentOutline: Message<boolean | undefined, BookmarkNode[] | BookmarkRecord[]>
  /** Unlike all others, this rectangle is in PDF space: left, top, right, bottom with y upward. */
  GetTextInRect: Message<{ index: PageIndex; rect: readonly number[] }, string>
  GetCharIndexNearPoint: Message<NearPointRequest, IndexPair>
  GetTextInRectWithoutLineBreak: Message<{ pageIndex: PageIndex; rect: readonly number[] }, string>
  /** Left, top, right, bottom in PDF space; empty for a character without a box. */
  GetCharBox: Message<{ pageIndex: PageIndex; charIndex: number }, number[]>
  GetPageAngle: Message<PageIndex, number>
  GetTextContent: Message<CharRun & { withNewline?: boolean }, string>
  GetCharCount: Message<PageIndex, number>
  GetExpandWordIndexRange: Message<{ pageIndex: PageIndex; startIndex: number }, IndexPair>
  GetExpandSentenceIndexRange: Message<{ pageIndex: PageIndex; startIndex: number }, IndexPair>
  GetSentenceCountInText: Message<string, number>
  GetElementBlockIndexRange: Message<{ pageIndex: PageIndex; startIndex: number }, IndexPair>
  GetTextRects: Message<CharRun, PageRect[]>
  GetCharRects: Message<CharRun, PageRect[]>
  GetNeighborIndexes: Message<{ pageIndex: PageIndex; start: number; direction: number }, number[]>
  SetElementBlock: Message<{ pageIndex: PageIndex; outlines: ElementBlockInfo[] }>
  /** Answers whether the page had engine objects. */
  CleanPage: Message<PageIndex, boolean>
  GetDocAnnotations: Message<undefined, EngineAnnotationObjects>
  GetPageAnnotations: Message<PageIndex, EngineAnnotationObjects>
  GetPageElementBlocks: Message<PageIndex, ElementBlockInfo[]>
  /** Takes the JSON text of `EngineAnnotationObjects`. */
  SetDocAnnotations: Message<string, boolean>
  /** Has other programs print the viewer's marks. */
  AddPrintFlags: Message
  SaveDocument: Message<undefined, Uint8Array<ArrayBuffer>>
  LoadPage: Message<PageIndex>
  GetDocLayers: Message<undefined, DocumentLayer[]>
  GetCharStyle: Message<{ pageIndex: PageIndex; charIndex: number }, CharStyle | null>
  GetColorAtPoint: Message<{ pageIndex: PageIndex; x: number; y: number }, PointColor | null>
  GetPageRotation: Message<PageIndex, number>
  /** Answers the text with its words separated by single spaces. */
  GetWordSegmentation: Message<string, string>
}

export type MessageName = keyof EngineWorkerMessage
export type MessageData<Name extends MessageName> = EngineWorkerMessage[Name]['data']
export type MessageAnswer<Name extends MessageName> = EngineWorkerMessage[Name]['answer']
