import { OBJECT_TYPE } from '../../documents/pageObjects'
import type { PageFrame } from '../../documents/readPageFrame'
import type { Pdfium } from '../../Pdfium'
import { boundsOf } from '../boundsOf'
import { boxAround, centerY, heightOf, holdsCenter, sharedBox, widthOf } from '../boxes'
import type { LayoutPage } from '../LayoutPage'
import type { Box } from '../PageLayout'
import { type Color, type PaintedPath, readFill, SEGMENT_SIZE } from '../PaintedPath'
import type { Glyph } from '../readGlyphs'
import { readImageCoverage } from '../readGraphics'
import { PagePart } from './PagePart'

/** Something painted that is large enough to cover a character, or to be what it stands on. */
interface Ground {
  box: Box
  /** Its place in the order of painting. */
  order: number
  /** Unknown for a picture, a pattern and what can be seen through. */
  color?: Color
}

/** In points. A thinner shape strikes a text out, or underlines it. */
const MIN_THICKNESS = 3
/** In points. */
const LEAST_BAND = 20
/** As many as a receipt of seven metres has. A damaged page may claim to be a million times as high. */
const MOST_BANDS = 1000
/** On a page with more of its area in pictures, the text under them is what was recognised in a scan. */
const MIN_SCAN_COVERAGE = 0.4
/** The least difference that a person sees: of red, green and blue together, each from 0 to 255. */
export const VISIBLE = 12
/** A text this far from the colour behind it is surely seen. */
const CLEAR = 120
/** The least opacity of ink, of 255: a pixel with less opacity is the blurred edge of a stroke. */
const MIN_INK = 64
/** The share of its ink that a character may leave on the page and still not be read. */
const MAX_TRACE = 0.1
/** The least correlation between a character and a picture of it. With anything else it stays well below. */
const SAME_SHAPE = 0.75
/** The rendering modes from here on make a text the outline of what is painted next. */
const CLIPPING_MODE = 4
export const WHITE: Color = [255, 255, 255, 255]

export const contrast = (a: ArrayLike<number>, b: ArrayLike<number>, at = 0) =>
  Math.abs(a[at] - b[at]) + Math.abs(a[at + 1] - b[at + 1]) + Math.abs(a[at + 2] - b[at + 2])

/**
 * The characters that nobody can see, since something was painted over them or they have the colour of what is behind
 * them. Where that may be so, the page is drawn with and without them, which tells.
 */
export function findHiddenText(pdfium: Pdfium, layout: LayoutPage, glyphs: readonly Glyph[]): Set<Glyph> {
  const suspects = findSuspects(pdfium, layout, glyphs)
  if (suspects.length === 0) return new Set()

  const part = new PagePart(pdfium, layout, boxAround(suspects))
  const texts = new Set(suspects.map(({ object }) => object))
  const [page, rest] = [part.draw(() => true), part.draw(({ handle }) => !texts.has(handle))]
  const alone = part.draw(({ handle }) => texts.has(handle), 'nothing')
  const covered = suspects.filter(({ box }) => {
    let [ink, trace] = [0, 0]
    part.visit(box, (at) => {
      if (alone[at + 3] >= MIN_INK) ink++
      if (contrast(page, rest, at) > VISIBLE) trace++
    })
    // what draws nothing even alone lacks a font here, and may be seen elsewhere
    return trace < MAX_TRACE * ink
  })
  if (covered.length === 0) return new Set()

  // a printer driver that cannot blend lays a picture of the text over it
  const pictures = part.draw(({ type }) => type !== OBJECT_TYPE.text)
  const isPictured = ({ box }: Glyph) => {
    const [ink, light]: number[][] = [[], []]
    part.visit(box, (at) => {
      ink.push(alone[at + 3])
      light.push(pictures[at] + pictures[at + 1] + pictures[at + 2])
    })
    return Math.abs(correlationOf(ink, light)) > SAME_SHAPE
  }
  return new Set(covered.filter((glyph) => !isPictured(glyph)))
}

/** The characters that lie under something, or whose colour may be that of what is behind them. */
function findSuspects(pdfium: Pdfium, layout: LayoutPage, glyphs: readonly Glyph[]): Glyph[] {
  const bands = findGrounds(pdfium, layout)
  const orders = new Map(
    bands.some(({ length }) => length > 0) ? layout.objects.map(({ handle }, order) => [handle, order]) : [],
  )
  let object = 0
  let color: Color | undefined
  const suspects = glyphs.filter((glyph) => {
    if (glyph.object !== object) color = readFill(pdfium, glyph.object)
    object = glyph.object
    const ground = groundOf(glyph, bands[bandAt(centerY(glyph.box), layout.frame)])
    if (ground && ground.order > (orders.get(object) ?? Infinity)) return true
    return color !== undefined && contrast(color, ground?.color ?? WHITE) < CLEAR
  })
  return suspects.filter((glyph) => pdfium.raw.FPDFTextObj_GetTextRenderMode(glyph.object) < CLIPPING_MODE)
}

const groundOf = ({ box }: Glyph, grounds: readonly Ground[] = []) =>
  grounds.findLast((ground) => holdsCenter(ground.box, box))

const bandAt = (y: number, { height }: PageFrame) => Math.floor(y / Math.max(LEAST_BAND, height / MOST_BANDS))

/** In the order of painting, by bands of the page from its top. What reaches over several is in each of them. */
function findGrounds(pdfium: Pdfium, { objects, paths, frame }: LayoutPage): Ground[][] {
  const bands = Array.from({ length: bandAt(frame.height, frame) + 1 }, (): Ground[] => [])
  function add(order: number, box: Box, readColor?: () => Color | undefined) {
    if (Math.min(widthOf(box), heightOf(box)) < MIN_THICKNESS) return
    const color = readColor?.()
    const ground = { box, order, color: color?.[3] === 255 ? color : undefined }
    const [first, last] = [box[1], box[3]].map((edge) => Math.max(0, bandAt(edge, frame)))
    for (const band of bands.slice(first, last + 1)) band.push(ground)
  }

  const isScan = readImageCoverage(pdfium, objects, frame) >= MIN_SCAN_COVERAGE
  const pathOf = new Map(paths.map((path) => [path.object, path]))
  for (const [order, object] of objects.entries()) {
    const path = pathOf.get(object)
    const isPicture = object.type === OBJECT_TYPE.shading || (object.type === OBJECT_TYPE.image && !isScan)
    if (isPicture) add(order, boundsOf(pdfium, object, frame))
    else if (path?.isFilled) add(order, visibleBounds(path), () => path.fill)
    // a thick line covers, a frame does not
    else if (path?.segments.length === SEGMENT_SIZE) add(order, visibleBounds(path), () => path.stroke)
  }
  return bands
}

/** What of a path can be seen: some programs fill a rectangle as large as the page, cut to the shape that they mean. */
const visibleBounds = ({ bounds, clips }: PaintedPath) => clips.map(({ box }) => box).reduce(sharedBox, bounds)

/** From -1 to 1. Not a number where one of the two never changes. */
function correlationOf(a: readonly number[], b: readonly number[]): number {
  const fromMean = (values: readonly number[]) => {
    const mean = values.reduce((sum, value) => sum + value, 0) / values.length
    return values.map((value) => value - mean)
  }
  const product = (x: number[], y: number[]) => x.reduce((sum, value, index) => sum + value * y[index], 0)
  const [x, y] = [fromMean(a), fromMean(b)]
  return product(x, y) / Math.sqrt(product(x, x) * product(y, y))
}
