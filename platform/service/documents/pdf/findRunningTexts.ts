import { centerY } from '@platform/pdf-engine/layout/boxes'
import type { Box, LayoutLine, LayoutPicture, PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import type { Passage } from '../Passage'
import { RUNNING_ZONES, type RunningZone } from '../ReadDocument'
import type { Token } from '../Token'
import { type TurnedPage, turnBox } from '../turnPages'
import { directionsOf, findHeaders, SAME_PLACE } from './findHeaders'
import { findOriginals } from './findOriginals'
import { pictureTokens, plainLineText, tokenizeLines } from './tokenizeLines'

export interface RunningTexts extends Record<RunningZone, Passage[]> {
  lines: Map<LayoutLine, RunningZone>
  pictures: Set<LayoutPicture>
}

interface Place {
  box: Box
  /** The page's height. */
  height: number
}

/** Where something stands for a reader of each direction that the page's text runs in. */
function placesOn(layout: PageLayout): (box: Box) => Place[] {
  const { width, height } = layout
  const directions = directionsOf(layout)
  return (box) =>
    directions.map((direction) => ({
      box: turnBox(box, 4 - direction, width, height),
      height: direction % 2 ? width : height,
    }))
}

/** The things that stand with the same content at one place on most pages: a list for each. */
export function onMostPages<T extends { page: number; box: Box; content: string }>(
  things: T[],
  originals: readonly number[],
): T[][] {
  const byContent = new Map<string, T[][]>()
  for (const thing of things) {
    const places = byContent.get(thing.content) ?? []
    byContent.set(thing.content, places)
    const same = places.find(([{ box }]) => box.every((edge, side) => Math.abs(edge - thing.box[side]) <= SAME_PLACE))
    if (same) same.push(thing)
    else places.push([thing])
  }
  const most = Math.max(1, new Set(originals).size / 2)
  return [...byContent.values()].flat().filter((same) => new Set(same.map(({ page }) => originals[page])).size > most)
}

/** The lines that do not run with their page's text: a watermark, a note up the margin. */
function crossingLines({ blocks }: PageLayout): LayoutLine[] {
  const lines = blocks.flatMap((block) => block.lines)
  const isUpright = lines[0]?.direction === 0
  return lines.filter(({ direction, isSlanted }) => isSlanted || (isUpright && direction !== 0))
}

/** What comes back page after page: headers, footers, watermarks, logos. */
export function findRunningTexts(pages: readonly TurnedPage[]): RunningTexts {
  const running: RunningTexts = { page_header: [], page_footer: [], lines: new Map(), pictures: new Set() }
  const originals = findOriginals(pages)
  const placesOf = pages.map(placesOn)
  function add(zone: RunningZone, tokens: Token[]) {
    if (tokens.length > 0) running[zone].push({ kind: 'paragraph', numbering: 0, tokens })
  }

  for (const zone of RUNNING_ZONES) {
    for (const { line, tokens } of findHeaders(pages, zone, originals)) {
      running.lines.set(line, zone)
      add(zone, tokens)
    }
  }

  const crossing = pages.flatMap((layout, page) =>
    crossingLines(layout).flatMap((line) =>
      placesOf[page](line.box).map((place) => ({ ...place, page, line, content: plainLineText(line) })),
    ),
  )
  const watermarks = onMostPages(crossing, originals)
  for (const same of watermarks) {
    const found = same.filter(({ line }) => !running.lines.has(line))
    for (const { line } of found) running.lines.set(line, 'page_header')
    // where a watermark is tiled, the page's edge cuts some of it off
    const [{ content }] = same
    const isCutOff = watermarks.some(([other]) => other.content !== content && other.content.includes(content))
    if (!isCutOff) for (const placed of found) add('page_header', tokenizeLines([placed]))
  }

  const pictures = pages.flatMap((layout, page) =>
    layout.pictures.flatMap((picture) =>
      placesOf[page](picture.box).map((place) => ({ ...place, page, picture, content: picture.hash })),
    ),
  )
  for (const { page, picture, box, height } of onMostPages(pictures, originals).flat()) {
    if (running.pictures.has(picture)) continue
    running.pictures.add(picture)
    const isAtFoot = centerY(box) > height * 0.75
    add(isAtFoot ? 'page_footer' : 'page_header', pictureTokens(page, [picture]))
  }
  return running
}
