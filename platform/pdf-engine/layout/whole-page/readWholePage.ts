import { difference, map } from 'lodash-es'
import type { OpenPages } from '../../documents/OpenPages'
import type { WholePageOptions } from '../../EngineBindings'
import type { Pdfium } from '../../Pdfium'
import { toBlock } from '../arrangeLines'
import { buildBlocks } from '../buildBlocks'
import { LayoutPage } from '../LayoutPage'
import type { PageLayout } from '../PageLayout'
import type { Glyph } from '../readGlyphs'
import { findRules, findStrikes } from '../readGraphics'
import { fillFields, findLineBoxes, markFramed } from './drawings/findLineBoxes'
import { readDrawings, readPainted } from './drawings/readDrawings'
import { findBoldTexts } from './findBoldTexts'
import { findCutOffText } from './findCutOffText'
import { findHiddenText } from './findHiddenText'
import { flattenEntries } from './flattenEntries'
import { readPictures } from './readPictures'
import { readShapes } from './readShapes'
import { setUndrawnEntries } from './setUndrawnEntries'

function withoutHidden(pdfium: Pdfium, layout: LayoutPage, glyphs: readonly Glyph[]): readonly Glyph[] {
  const hidden = new Set([...findCutOffText(pdfium, layout, glyphs), ...findHiddenText(pdfium, layout, glyphs)])
  return hidden.size === 0 ? glyphs : glyphs.filter((glyph) => !hidden.has(glyph))
}

export function readWholePage(
  pdfium: Pdfium,
  pages: OpenPages,
  doc: number,
  index: number,
  options: WholePageOptions,
): PageLayout | undefined {
  const shortages = pdfium.countShortages()
  const layout = pages.with(doc, index, (page): PageLayout => {
    const entries = flattenEntries(pdfium, doc, page)
    const layout = new LayoutPage(pdfium, page, options.keepInvisibleText)
    const { frame, isScanned } = layout
    const glyphs = layout.readGlyphs(options.keepInvisibleText)
    const seen = options.keepInvisibleText ? glyphs : withoutHidden(pdfium, layout, glyphs)
    const painted = readPainted(layout)
    const { frames, fields } = findLineBoxes(painted, seen)
    const boxes = [...frames, ...fields].flatMap(({ outline }) => outline.shapes)
    // a box that stands in a line parts neither cells nor rows
    const paths = difference(layout.paths, map(boxes, 'path'))
    const rules = findRules(paths)
    fillFields(fields)
    const blocks = buildBlocks(readShapes(pdfium, doc, seen, options), rules, findStrikes(paths))
    markFramed(blocks, frames)
    const turns = pdfium.api.FPDFPage_GetRotation(page)
    const undrawn = setUndrawnEntries(entries, blocks, turns).map(toBlock)
    const pictures = [
      ...readDrawings(pdfium, layout, difference(painted, boxes), blocks, options),
      ...readPictures(pdfium, doc, layout, options),
    ]
    const { width, height } = frame
    const boldTurns = findBoldTexts(pdfium, layout.objects)
    return {
      width,
      height,
      rotation: turns * 90,
      isScanned,
      blocks: [...blocks, ...undrawn],
      rules,
      pictures,
      boldTurns,
    }
  })
  // PDFium carries on without what it had no room for, which would pass for an empty page
  if (pdfium.countShortages() > shortages) throw new Error(`The PDF engine ran out of memory on page ${index + 1}`)
  return layout
}
