import type { PageDataSource } from './prefetch'

/** Who an option is meant for. An option can be of several kinds. */
export const OptionKind = { VIEWER: 2, API: 4, WORKER: 8, PREFERENCE: 128 } as const

const { VIEWER, API, WORKER, PREFERENCE } = OptionKind

const option = <Value>(value: Value, kind: number) => ({ value, kind })

const BUILT_IN_OPTIONS = {
  annotationMode: option(2, VIEWER | PREFERENCE),
  cursorToolOnLoad: option(0, VIEWER | PREFERENCE),
  defaultUrl: option('', VIEWER),
  defaultZoomValue: option('', VIEWER | PREFERENCE),
  disableHistory: option(false, VIEWER),
  disablePageLabels: option(false, VIEWER | PREFERENCE),
  disablePreferences: option(false, VIEWER),
  enablePermissions: option(false, VIEWER | PREFERENCE),
  enablePrintAutoRotate: option(true, VIEWER | PREFERENCE),
  // Forms cannot be filled in here, so a document's scripts run only where a caller asks for it.
  enableScripting: option(false, VIEWER | PREFERENCE),
  externalLinkRel: option('noopener noreferrer nofollow', VIEWER),
  externalLinkTarget: option(0, VIEWER | PREFERENCE),
  historyUpdateUrl: option(false, VIEWER | PREFERENCE),
  ignoreDestinationZoom: option(false, VIEWER | PREFERENCE),
  imageResourcesPath: option('', VIEWER),
  locale: option('en-US', VIEWER),
  maxCanvasPixels: option(4096 * 4096, VIEWER),
  pdfBugEnabled: option(false, VIEWER | PREFERENCE),
  printResolution: option(150, VIEWER),
  sandboxBundleSrc: option('', VIEWER),
  scrollModeOnLoad: option(-1, VIEWER | PREFERENCE),
  sidebarViewOnLoad: option(-1, VIEWER | PREFERENCE),
  spreadModeOnLoad: option(-1, VIEWER | PREFERENCE),
  textLayerMode: option(1, VIEWER | PREFERENCE),
  viewerCssTheme: option(0, VIEWER | PREFERENCE),
  viewOnLoad: option(0, VIEWER | PREFERENCE),

  cMapPacked: option(true, API),
  cMapUrl: option('', API),
  disableAutoFetch: option(false, API | PREFERENCE),
  disableFontFace: option(false, API | PREFERENCE),
  disableRange: option(false, API | PREFERENCE),
  disableStream: option(false, API | PREFERENCE),
  pdfBug: option(false, API),
  rangeChunkSize: option(65536, API),
  standardFontDataUrl: option('', API),
  verbosity: option(0, API),

  workerSrc: option('', WORKER),
}

/** The options that always have a value. */
export type BuiltInOptions = { [Name in keyof typeof BUILT_IN_OPTIONS]: (typeof BUILT_IN_OPTIONS)[Name]['value'] }

/** The options without a built-in default. The layers above add theirs by augmenting this interface. */
export interface FurtherOptions {
  renderEngine?: string
  defaultScaleValue?: string | number
  defaultSpreadMode?: number
  disableAutoFocus?: boolean
  disableDocAnnotation?: boolean
  disableViewerToolbar?: boolean
  overrideWatchScroll?: boolean
  useHeadForStreamRequest?: boolean
  enableCachePassword?: boolean
  TormelWorkerSrc?: string
  wasmPath?: string
  wordsFileSrc?: string
  enableAutoRotateScannedPage?: boolean
  apiDocId?: string
  apiPrefix?: string
  watermark?: number
  enableWordSegmentation?: boolean
  keepInvisibleText?: boolean
  enableLoadLinearizedPdf?: boolean
  isDesktopEnv?: boolean
  disableExternalFont?: boolean
  systemFontListURL?: string
  fontHostServer?: string
  prefetchStrategy?: number
  prefetchPageData?: PageDataSource
  resolvePageDataUrl?: (url: string) => string
  supportMultipleRange?: boolean
}

export type OptionValues = BuiltInOptions & FurtherOptions

const BUILT_IN_BY_NAME = new Map<string, { value: unknown; kind: number }>(Object.entries(BUILT_IN_OPTIONS))

/** The options of one viewer: what its caller has set, over the built-in defaults. */
export class GlobalAppOptions {
  /** Deleting a key brings its default back. */
  readonly userOptions: Partial<OptionValues> & Record<string, unknown> = {}

  get<Name extends keyof OptionValues>(name: Name): OptionValues[Name]
  get(name: string): unknown
  get(name: string): unknown {
    return this.userOptions[name] ?? BUILT_IN_BY_NAME.get(name)?.value
  }

  set(name: string, value: unknown) {
    this.userOptions[name] = value
  }

  setAll(values: object) {
    Object.assign(this.userOptions, values)
  }

  /** The values of the built-in options of one kind. */
  getAll(kind: number): Record<string, unknown> {
    const ofKind = [...BUILT_IN_BY_NAME].filter(([, builtIn]) => builtIn.kind & kind)
    return Object.fromEntries(ofKind.map(([name]) => [name, this.get(name)]))
  }
}
