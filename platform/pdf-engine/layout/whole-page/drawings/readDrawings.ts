import { OBJECT_TYPE } from '@platform/pdf-engine/documents/pageObjects'
import type { WholePageOptions } from '@platform/pdf-engine/EngineBindings'
import type { Pdfium } from '@platform/pdf-engine/Pdfium'
import { clamp, maxBy } from 'lodash-es'
import { boundsOf } from '../../boundsOf'
import {
  areaOf,
  boxAroundPoints,
  centerX,
  centerY,
  heightOf,
  holdsCenter,
  sharedBox,
  toReadingFrame,
  widthOf,
} from '../../boxes'
import type { LayoutPage } from '../../LayoutPage'
import type { Box, Direction, Drawing, LayoutBlock, LayoutPicture } from '../../PageLayout'
import { type PaintedPath, SEGMENT_SIZE } from '../../PaintedPath'
import { usualDirection } from '../../usualDirection'
import { contrast, VISIBLE, WHITE } from '../findHiddenText'
import { findCovers } from './findCovers'
import { findDrawings } from './findDrawings'
import { leaveOutBlanks } from './leaveOutBlanks'
import { isFrame, isStraight, type Shape, type ShapeGroup, toGroup } from './Shape'

/** Stands for a colour that the engine doesn't tell. */
const GREY = [128, 128, 128, 255]
const PICTURES: readonly number[] = [OBJECT_TYPE.image, OBJECT_TYPE.shading]
/** In a drawing with more shapes, such as a map, only their boxes are compared. */
const MOST_DETAILED = 10_000
/** In points: so near its edge a picture's border is drawn. */
const BORDER_GAP = 1
/** In points: the hash tells drawings apart that differ by more. */
const PRECISION = 0.25

/** What can be seen of a page's paths. */
export const readPainted = ({ frame, paths }: LayoutPage): Shape[] =>
  paths.map((path) => toShape(path, [0, 0, frame.width, frame.height])).filter(isVisible)

/** The pictures that are drawn with lines and shapes. */
export function readDrawings(
  pdfium: Pdfium,
  { frame, objects, turns }: LayoutPage,
  shapes: readonly Shape[],
  blocks: readonly LayoutBlock[],
  { digest, looks }: WholePageOptions,
): LayoutPicture[] {
  const lines = blocks.flatMap((block) => block.lines)
  const direction = usualDirection(lines)
  const pictures = objects
    .filter(({ type }) => PICTURES.includes(type))
    .map((object) => ({ box: boundsOf(pdfium, object, frame), turn: turns.get(object.handle) ?? 0 }))
  const images = pictures.map(({ box }) => box)
  const turnOf = ({ path }: Shape) => turns.get(path.object.handle) ?? 0
  const isPictured = (box: Box) => images.some((image) => holdsCenter(image, box))
  /** A picture's own border, or the ground below it. What is painted over it hides it or crosses it out. */
  const isOfPicture = (shape: Shape) =>
    pictures.some(
      (picture) =>
        shape.box.every((edge, side) => Math.abs(edge - picture.box[side]) < BORDER_GAP) &&
        (shape.fill ? turnOf(shape) < picture.turn : isBorder(shape)),
    )
  const own = shapes.filter((shape) => !isOfPicture(shape))
  const covers = findCovers(own, turnOf, pictures, lines)
  const partsTables = looks !== undefined
  const seen = leaveOutBlanks(own, images, frame.width * frame.height)
  const { drawings, tables } = findDrawings(seen, lines, images, { partsTables, covers })
  const isSeen = (group: ShapeGroup) => isPictured(group.box) || group.shapes.some((shape) => covers.has(shape))
  return [...drawings, ...tables]
    .filter((group) => isSeen(group) || !isErasure(group, shapes))
    .map((group) => {
      const drawing = { ...toDrawing(group, direction), isTable: tables.includes(group) }
      return {
        box: group.box,
        turn: turns.get(group.shapes[0].path.object.handle),
        drawing,
        hash: digest(bytesOf(drawing)),
      }
    })
}

const isBorder = (shape: Shape) => isStraight(shape) && isFrame(toGroup([shape]))

/** Whether it has the colour that it is painted on, as the box that was laid over a word has. */
export function isErasure(group: ShapeGroup, shapes: readonly Shape[]): boolean {
  return group.shapes.every((shape) => {
    const before = shapes.slice(0, shapes.indexOf(shape))
    const ground = before.findLast(({ box, fill }) => fill && holdsCenter(box, shape.box))?.fill ?? WHITE
    return [shape.fill, shape.stroke].every((paint) => !paint || contrast(paint, ground) <= VISIBLE)
  })
}

/** A line without thickness can be seen too. */
const isVisible = ({ segments, box, fill, stroke }: Shape) =>
  segments.length > 0 && widthOf(box) >= 0 && heightOf(box) >= 0 && Boolean(fill ?? stroke)

/** What of a path lies inside the page and whatever else it is cut to. */
function toShape(path: PaintedPath, page: Box): Shape {
  const { segments, clips, isFilled, isStroked } = path
  const [fill, stroke] = [isFilled && (path.fill ?? GREY), isStroked && (path.stroke ?? GREY)]
  const paint = { fill: fill && fill[3] > 0 ? fill : undefined, stroke: stroke && stroke[3] > 0 ? stroke : undefined }
  const whole = boxAroundPoints(segments)
  const box = [page, ...clips.map((clip) => clip.box)].reduce(sharedBox, whole)
  if (box.every((edge, side) => edge === whole[side])) return { path, ...paint, box, segments }

  // some programs fill a rectangle as large as the page, cut to the shape that they mean
  if (!isStroked && segments.length <= 4 * SEGMENT_SIZE && areaOf(box) < 0.99 * areaOf(whole)) {
    const closest = clips.filter((clip) => areaOf(clip.box) < 1.01 * areaOf(box))
    const meant = maxBy(closest, 'outline.length')
    if (meant) return { path, ...paint, box, segments: meant.outline }
  }
  return { path, ...paint, box, segments: segments.map((place, at) => clamp(place, box[at % 2], box[(at % 2) + 2])) }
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
