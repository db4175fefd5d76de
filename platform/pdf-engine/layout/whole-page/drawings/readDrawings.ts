import type { WholePageOptions } from '@platform/pdf-engine/EngineBindings'
import { areaOf, boxAroundPoints, centerX, centerY, heightOf, toReadingFrame, visiblePart, widthOf } from '../../boxes'
import type { LayoutPage } from '../../LayoutPage'
import type { Direction, Drawing, LayoutBlock, LayoutPicture } from '../../PageLayout'
import { type PaintedPath, SEGMENT_SIZE } from '../../PaintedPath'
import { usualDirection } from '../../usualDirection'
import { findDrawings } from './findDrawings'
import type { Shape, ShapeGroup } from './Shape'

/** Of what the engine tells no colour. */
const GREY = [128, 128, 128, 255]
/** Of the shapes of a larger drawing, such as a map, only their boxes are compared. */
const MOST_DETAILED = 10_000
/** In points: the hash tells drawings apart that differ by more. */
const PRECISION = 0.25

/** The pictures that are drawn with lines and shapes. */
export function readDrawings(
  { frame, paths }: LayoutPage,
  blocks: readonly LayoutBlock[],
  { digest }: WholePageOptions,
): LayoutPicture[] {
  const shapes = paths.map(toShape).filter(({ segments, fill, stroke }) => segments.length > 0 && (fill || stroke))
  const lines = blocks.flatMap((block) => block.lines)
  const direction = usualDirection(lines)
  return findDrawings(shapes, lines)
    .map((group) => ({ box: visiblePart(group.box, frame), drawing: toDrawing(group, direction) }))
    .filter(({ box }) => widthOf(box) > 0 && heightOf(box) > 0)
    .map(({ box, drawing }) => ({ box, drawing, hash: digest(bytesOf(drawing)) }))
}

/** Some programs fill a rectangle as large as the page, cut to the shape that they mean. */
function toShape(path: PaintedPath): Shape {
  const [fill, stroke] = [path.isFilled && (path.fill ?? GREY), path.isStroked && (path.stroke ?? GREY)]
  const own: Shape = {
    segments: path.segments,
    box: boxAroundPoints(path.segments),
    fill: fill && fill[3] > 0 ? fill : undefined,
    stroke: stroke && stroke[3] > 0 ? stroke : undefined,
  }
  if (path.isStroked || path.segments.length > 4 * SEGMENT_SIZE) return own
  return path
    .readClips()
    .map((segments) => ({ ...own, segments, box: boxAroundPoints(segments) }))
    .reduce((smallest, clip) => {
      const [area, smallestArea] = [areaOf(clip.box), areaOf(smallest.box)]
      const isAsSmall = area < 1.01 * smallestArea && clip.segments.length > smallest.segments.length
      return area < 0.99 * smallestArea || isAsSmall ? clip : smallest
    }, own)
}

function toDrawing({ box, shapes }: ShapeGroup, direction: Direction): Drawing {
  const reading = toReadingFrame(box, direction)
  const [cos, sin] = (
    [
      [1, 0],
      [0, 1],
      [-1, 0],
      [0, -1],
    ] as const
  )[direction]
  const isDetailed = shapes.length <= MOST_DETAILED
  const placesByColor = new Map<number, number[]>()
  for (const { segments, box: own, fill, stroke } of shapes) {
    for (const paint of [fill, stroke]) {
      if (!paint) continue
      const color = paint[0] * 65_536 + paint[1] * 256 + paint[2]
      const places = placesByColor.get(color) ?? []
      placesByColor.set(color, places)
      const add = (x: number, y: number) => places.push(x * cos + y * sin - reading[0], y * cos - x * sin - reading[1])
      const points = isDetailed ? segments : own
      for (let at = 0; at < points.length; at += 2) {
        // most segments start where the one before has ended
        if (at % SEGMENT_SIZE > 0 || points[at] !== points[at - 2] || points[at + 1] !== points[at - 1])
          add(points[at], points[at + 1])
      }
      // without it a filled box would look like an empty one
      if (isDetailed && paint === fill && encloses(segments, centerX(own), centerY(own)))
        add(centerX(own), centerY(own))
    }
  }
  return {
    width: widthOf(reading),
    height: heightOf(reading),
    outlines: [...placesByColor].map(([color, places]) => ({ color, points: new Float32Array(places) })),
  }
}

/** Whether a point lies inside a figure: a line from it to the left crosses the outline an odd number of times. */
function encloses(segments: Float32Array, x: number, y: number): boolean {
  let isInside = false
  for (let at = 0; at < segments.length; at += 2) {
    // from the start of each segment to its middle, and from there to its end
    if (at % SEGMENT_SIZE === SEGMENT_SIZE - 2) continue
    const [y1, y2] = [segments[at + 1], segments[at + 3]]
    if (y1 > y === y2 > y) continue
    if (segments[at] + ((y - y1) / (y2 - y1)) * (segments[at + 2] - segments[at]) < x) isInside = !isInside
  }
  return isInside
}

function bytesOf({ outlines }: Drawing): Uint8Array {
  const numbers = new Float32Array(outlines.reduce((size, { points }) => size + 1 + points.length, 0))
  let at = 0
  for (const { color, points } of outlines) {
    numbers[at] = color
    numbers.set(
      points.map((place) => Math.round(place / PRECISION)),
      at + 1,
    )
    at += 1 + points.length
  }
  return new Uint8Array(numbers.buffer)
}
