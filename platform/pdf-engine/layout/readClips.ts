import { OBJECT_TYPE, type PageObject } from '../documents/pageObjects'
import type { PageFrame } from '../documents/readPageFrame'
import type { Pdfium } from '../Pdfium'
import { boxAroundPoints, sharedBox } from './boxes'
import type { Box } from './PageLayout'
import { readOutline } from './readOutline'

export interface Clip {
  outline: Float32Array
  /** Around the outline. */
  box: Box
}

/** The part of a page in which something that is cut to nothing can be seen. */
export const EVERYWHERE: Box = [-Infinity, -Infinity, Infinity, Infinity]

/** What an object of a page is cut to. The forms that hold it may be cut as well. */
export function readClips(pdfium: Pdfium, { handle, toPage }: PageObject, frame: PageFrame): Clip[] {
  const { raw } = pdfium
  const path = raw.FPDFPageObj_GetClipPath(handle)
  const count = path ? raw.FPDFClipPath_CountPaths(path) : 0
  return Array.from({ length: Math.max(count, 0) }, (_, index) => {
    const size = raw.FPDFClipPath_CountPathSegments(path, index)
    const getSegment = (segment: number) => raw.FPDFClipPath_GetPathSegment(path, index, segment)
    const outline = readOutline(pdfium, frame, toPage, size, getSegment)
    return { outline, box: boxAroundPoints(outline) }
  })
}

/** Gives a function that tells where an object can be seen: inside its own clip paths and those of the forms that hold it. */
export function readVisibleParts(pdfium: Pdfium, frame: PageFrame): (object: PageObject | undefined) => Box {
  const known = new Map<PageObject, Box>()
  return function visiblePart(object: PageObject | undefined): Box {
    if (!object) return EVERYWHERE
    const box: Box =
      known.get(object) ??
      readClips(pdfium, object, frame)
        .map((clip) => clip.box)
        .reduce(sharedBox, visiblePart(object.form))
    if (object.type === OBJECT_TYPE.form) known.set(object, box)
    return box
  }
}
