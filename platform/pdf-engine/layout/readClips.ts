import type { PageObject } from '../documents/pageObjects'
import type { PageFrame } from '../documents/readPageFrame'
import type { Pdfium } from '../Pdfium'
import { boxAroundPoints } from './boxes'
import type { Box } from './PageLayout'
import { readOutline } from './readOutline'

export interface Clip {
  outline: Float32Array
  /** Around the outline. */
  box: Box
}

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
