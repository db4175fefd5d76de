import type { DocumentLayer } from '@engine/commands/results'
import type { GlobalAppOptions } from './GlobalAppOptions'
import type { PageImageCache } from './PageImageCache'
import type { TextService } from './SelectTextService'
import type { TormelTransport } from './TormelTransport'

/** A page as it is shown: its size in CSS pixels, and the degrees by which the viewer has turned it. */
export interface ShownPage {
  readonly width: number
  readonly height: number
  readonly rotation: number
  readonly viewport: { readonly scale: number; readonly userUnit: number }
}

/** Asks the engine for one page image, unless its task was cancelled while it waited. */
export type RenderJob = () => Promise<void>

/** What the engine-backed pages and the text service need of the application that shows them. */
export interface EngineViewerApp {
  readonly AppOptions: GlobalAppOptions
  readonly tormelTransport: TormelTransport | null
  /** By page index. */
  readonly pages: readonly ShownPage[]
  readonly imageCache: PageImageCache
  /** Jobs that wait while `rendering` is set. The newest runs first. */
  readonly renderStack: RenderJob[]
  rendering: boolean
  readonly layers: DocumentLayer[] | null
  readonly destroyed: boolean
  selectTextService(pageIndex: number): TextService
  /** All that a page is to have on paper, as JSON for the engine; nothing for a page without annotations. */
  readAnnotationsForPaper(pageIndex: number): Promise<string | undefined>
}
