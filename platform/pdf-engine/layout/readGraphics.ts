import { OBJECT_TYPE, type PageObject } from '../documents/pageObjects'
import type { PageFrame } from '../documents/readPageFrame'
import type { Pdfium } from '../Pdfium'
import { boundsOf } from './boundsOf'
import { areaOf, boxBetween, heightOf, widthOf } from './boxes'
import type { Box } from './PageLayout'
import { isLine, type PaintedPath, SEGMENT_SIZE } from './PaintedPath'

/** In points: enough to strike out one narrow character. Anything shorter is a corner piece or part of a drawing. */
const MIN_RULE_LENGTH = 2.5
const MAX_FILLED_THICKNESS = 6
const MAX_RULE_SLOPE = 1
/** More than any table has; beyond it the page is a drawing, whose lines say nothing about its text. */
const MAX_RULES = 20_000

/** The page's level and upright straight lines, as boxes without thickness. They part cells and strike words out. */
export function findRules(paths: readonly PaintedPath[]): Box[] {
  const rules: Box[] = []
  for (const path of paths) {
    // A broad filled shape is shading, often laid behind each line of a cell separately.
    if (!path.isStroked && Math.min(widthOf(path.bounds), heightOf(path.bounds)) >= MAX_FILLED_THICKNESS) continue
    const { segments } = path
    for (let at = 0; at < segments.length; at += SEGMENT_SIZE) {
      const line = boxBetween(segments[at], segments[at + 1], segments[at + 4], segments[at + 5])
      const [width, height] = [widthOf(line), heightOf(line)]
      if (Math.min(width, height) > MAX_RULE_SLOPE || Math.max(width, height) < MIN_RULE_LENGTH) continue
      if (isLine(segments, at)) rules.push(line)
    }
    if (rules.length > MAX_RULES) return []
  }
  return rules
}

/** The share of the page that images cover; those that overlap count twice. */
export function readImageCoverage(pdfium: Pdfium, objects: readonly PageObject[], frame: PageFrame): number {
  const { width, height } = frame
  let covered = 0
  for (const object of objects) {
    if (object.type !== OBJECT_TYPE.image) continue
    const [x1, y1, x2, y2] = boundsOf(pdfium, object, frame)
    const clip = (value: number, max: number) => Math.min(Math.max(value, 0), max)
    covered += areaOf([clip(x1, width), clip(y1, height), clip(x2, width), clip(y2, height)])
  }
  return covered / (width * height)
}
