import type { LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import type { Passage } from './Passage'
import type { TurnedPage } from './turnPages'
import type { WordSection } from './WordSection'

/** The two kinds of running text, under the names that their differences have. */
export const RUNNING_ZONES = ['page_header', 'page_footer'] as const
export type RunningZone = (typeof RUNNING_ZONES)[number]

/**
 * A document of any format, as the comparison sees it. Headers and footers have no page numbers; a PDF gives them page
 * by page.
 */
export interface ReadDocument extends Record<RunningZone, Passage[]> {
  /** In reading order. */
  body: Passage[]
  /** The pages of a PDF as they are shown, with all their text. None for a document that is shown as HTML. */
  pages: TurnedPage[]
  /** The lines of a PDF's `pages` that are headers and footers, on every page that they stand on. */
  runningLines?: ReadonlyMap<LayoutLine, RunningZone>
  /** Those of a Word document, which tell what the headers and footers of its print say. */
  sections?: readonly WordSection[]
}
