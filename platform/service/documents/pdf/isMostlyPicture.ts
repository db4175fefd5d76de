import { areaOf } from '@platform/pdf-engine/layout/boxes'
import type { PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import { cutIntoBands, place } from '@platform/pdf-engine/layout/whiteSpace'
import type { RunningTexts } from './findRunningTexts'

/** The share of the page. A scan that is fitted inside wide margins covers hardly half of it. */
const MIN_COVERAGE = 0.4
const MAX_LINES = 2

/**
 * Whether a page is images with a line or two of text at most. A background that all pages share says nothing, and what
 * is drawn is compared line by line.
 */
export function isMostlyPicture({ blocks, pictures, width, height }: PageLayout, running: RunningTexts): boolean {
  const own = pictures.filter((picture) => !picture.drawing && !running.pictures.has(picture))
  if (own.reduce((sum, { box }) => sum + areaOf(box), 0) < MIN_COVERAGE * width * height) return false
  const lines = blocks.flatMap((block) => block.lines).filter((line) => !running.lines.has(line) && !line.isSlanted)
  return cutIntoBands(lines.map(place)).length <= MAX_LINES
}
