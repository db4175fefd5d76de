import { OBJECT_TYPE, type PageObject } from '../../documents/pageObjects'
import type { Pdfium } from '../../Pdfium'
import { heightOf, sharedBox, widthOf } from '../boxes'
import type { LayoutPage } from '../LayoutPage'
import type { Box } from '../PageLayout'
import { readClips } from '../readClips'
import type { Glyph } from '../readGlyphs'

/** The share of a character's width and height that must be seen for it to be read. */
const LEAST_PART = 0.1
const EVERYWHERE: Box = [-Infinity, -Infinity, Infinity, Infinity]

function isCutOff(box: Box, part: Box): boolean {
  const seen = sharedBox(box, part)
  return widthOf(seen) < LEAST_PART * widthOf(box) || heightOf(seen) < LEAST_PART * heightOf(box)
}

/** The characters with no part inside the clip path of their text, or of a form that holds it. */
export function findCutOffText(pdfium: Pdfium, { objects, frame }: LayoutPage, glyphs: readonly Glyph[]): Glyph[] {
  const known = new Map<PageObject, Box>()
  function visiblePart(object: PageObject | undefined): Box {
    if (!object) return EVERYWHERE
    const box =
      known.get(object) ??
      readClips(pdfium, object, frame)
        .map((clip) => clip.box)
        .reduce(sharedBox, visiblePart(object.form))
    if (object.type === OBJECT_TYPE.form) known.set(object, box)
    return box
  }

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
