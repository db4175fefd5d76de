import { sumBy } from 'lodash-es'
import { OBJECT_TYPE, type PageObject } from '../documents/pageObjects'
import type { PageFrame } from '../documents/readPageFrame'
import type { Pdfium } from '../Pdfium'
import { boundsOf } from './boundsOf'
import { areaOf, boxAround, boxAroundPoints, boxBetween, heightOf, widthOf } from './boxes'
import type { Box } from './PageLayout'
import { isLine, type PaintedPath, SEGMENT_SIZE } from './PaintedPath'
import { splitBefore } from './whiteSpace'

/** In points: enough to strike out one narrow character. Anything shorter is a corner piece or part of a drawing. */
const MIN_RULE_LENGTH = 2.5
/** In points. Anything as broad is a box or shading. */
const MAX_THICKNESS = 6
/** In points. A box that is lower has no room for a text: whoever draws it across one strikes that out. */
const LOWEST_BOX = 10
const MAX_RULE_SLOPE = 1
/** More than any table has; beyond it the page is a drawing, whose lines say nothing about its text. */
const MAX_RULES = 20_000
/** In points: how far the strips of a shading may overlap, or stand apart. */
const MAX_SEAM = 0.25

const shortSide = (box: Box) => Math.min(widthOf(box), heightOf(box))
const isBroad = (box: Box) => shortSide(box) >= MAX_THICKNESS

/** The page's level and upright straight lines, as boxes without thickness. They part cells. */
export const findRules = (paths: readonly PaintedPath[]) => findLines(paths, () => true)

/** Those that may strike words out. The edge of a box doesn't, though it may cross a text that has no room in there. */
export const findStrikes = (paths: readonly PaintedPath[]) => findLines(paths, (figure) => !isBox(figure))

function findLines(paths: readonly PaintedPath[], counts: (figure: Float32Array) => boolean): Box[] {
  const lines: Box[] = []
  for (const { segments } of withoutShading(paths)) {
    for (const figure of figuresOf(segments)) {
      if (counts(figure)) for (const line of straightLinesOf(figure)) lines.push(line)
    }
    if (lines.length > MAX_RULES) return []
  }
  return lines
}

function straightLinesOf(figure: Float32Array): Box[] {
  const lines: Box[] = []
  for (let at = 0; at < figure.length; at += SEGMENT_SIZE) {
    const line = boxBetween(figure[at], figure[at + 1], figure[at + 4], figure[at + 5])
    const [width, height] = [widthOf(line), heightOf(line)]
    if (Math.min(width, height) > MAX_RULE_SLOPE || Math.max(width, height) < MIN_RULE_LENGTH) continue
    if (isLine(figure, at)) lines.push(line)
  }
  return lines
}

/** Broad filled shapes are shading, often laid behind each line of a cell separately. So are strips that make a broad one. */
function withoutShading(paths: readonly PaintedPath[]): PaintedPath[] {
  const narrow = paths.filter(({ isStroked, bounds }) => isStroked || !isBroad(bounds))
  return splitBefore(narrow, (path, before) => !isNextStrip(before[before.length - 1], path))
    .filter((strips) => !makesShading(strips.map(({ bounds }) => bounds)))
    .flat()
}

/** Borders may meet at a corner, but they leave the most of the box around them free. */
function makesShading(strips: readonly Box[]): boolean {
  const whole = boxAround(strips.map((box) => ({ box })))
  return strips.length > 1 && isBroad(whole) && sumBy(strips, areaOf) > areaOf(whole) / 2
}

/** Whether one filled shape begins where the one before ends, and is as long: so a shading is laid whose colour changes. */
function isNextStrip(before: PaintedPath, path: PaintedPath): boolean {
  if (before.isStroked || path.isStroked) return false
  const [a, b] = [before.bounds, path.bounds]
  const isNear = (from: number, to: number) => Math.abs(from - to) < MAX_SEAM
  return [0, 1].some((along) => {
    const across = 1 - along
    const isAsLong = isNear(a[along], b[along]) && isNear(a[along + 2], b[along + 2])
    return isAsLong && (isNear(a[across + 2], b[across]) || isNear(b[across + 2], a[across]))
  })
}

/** What a path draws without a break. */
function figuresOf(segments: Float32Array): Float32Array[] {
  const starts: number[] = []
  for (let at = 0; at < segments.length; at += SEGMENT_SIZE) {
    if (at === 0 || segments[at] !== segments[at - 2] || segments[at + 1] !== segments[at - 1]) starts.push(at)
  }
  return starts.map((start, index) => segments.subarray(start, starts[index + 1]))
}

/** A line may be a closed figure too, but a narrow one. */
const isBox = (figure: Float32Array) =>
  figure[0] === figure.at(-2) && figure[1] === figure.at(-1) && shortSide(boxAroundPoints(figure)) >= LOWEST_BOX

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
