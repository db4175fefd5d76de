import { OBJECT_TYPE } from '../../documents/pageObjects'
import type { Pdfium } from '../../Pdfium'
import { heightOf, sharedBox, widthOf } from '../boxes'
import type { LayoutPage } from '../LayoutPage'
import type { Box } from '../PageLayout'
import { EVERYWHERE, readVisibleParts } from '../readClips'
import type { Glyph } from '../readGlyphs'

/** The share of a character's width and height that must be seen for it to be read. */
const LEAST_PART = 0.1

function isCutOff(box: Box, part: Box): boolean {
  const seen = sharedBox(box, part)
  return widthOf(seen) < LEAST_PART * widthOf(box) || heightOf(seen) < LEAST_PART * heightOf(box)
}

/** The characters with no part inside the clip path of their text, or of a form that holds it. */
export function findCutOffText(pdfium: Pdfium, { objects, frame }: LayoutPage, glyphs: readonly Glyph[]): Glyph[] {
  const visiblePart = readVisibleParts(pdfium, frame)
  const partOf = new Map<number, Box>()
  for (const object of objects) {
    const part = object.type === OBJECT_TYPE.text ? visiblePart(object) : EVERYWHERE
    if (part !== EVERYWHERE) partOf.set(object.handle, part)
  }
  if (partOf.size === 0) return []
  return glyphs.filter(({ object, box }) => {
    const part = partOf.get(object)
    return part !== undefined && isCutOff(box, part)
  })
}
