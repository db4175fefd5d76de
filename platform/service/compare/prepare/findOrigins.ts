import { areaOf, boxAround, centerX, centerY } from '@platform/pdf-engine/layout/boxes'
import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import { compact, groupBy, map, sortBy } from 'lodash-es'
import type { Diagram } from '../../documents/Passage'
import { type Token, textOf } from '../../documents/Token'
import { fitDiagram, type Origin, placeOnPage } from './fitDiagram'

// In points.
/** The room that Word leaves around a text that stands in the corner of its box. */
const INSETS = [7.2, 3.6]
export const TOLERANCE = 4
/** Arrows have a head, and shapes a shadow. */
const ROOM = 8
const AS_STATED = [1, 1] as const
/** The share of the texts in a diagram that must be the same. The others may have changed, or places with each other. */
const HALF = 0.5
/** One text may stand anywhere. */
export const FEWEST = 2
/** So many equal texts that stand to each other as stated are no chance. */
const ENOUGH = 3
/** So many texts of a diagram show where it may stand: those that the print has least often. */
const LANDMARKS = 3

/** What stands in a shape. */
export interface ShapeText {
  box: Box
  text: string
  paragraphs: string[]
}

export interface PlacedDiagram {
  diagram: Diagram
  texts: readonly ShapeText[]
  origin: Origin
}

export const plainText = (tokens: readonly Token[]) => textOf(tokens).replace(/\s/g, '')

/** How far the middle of a word lies outside a shape. Some texts reach over its edge. */
const distanceFrom = (shape: Box, word: Box) =>
  Math.max(shape[0] - centerX(word), centerX(word) - shape[2], shape[1] - centerY(word), centerY(word) - shape[3], 0)

/** The words of a print that stand in the shape of each text. One shape may lie in another. */
export function wordsIn({ texts, origin }: Omit<PlacedDiagram, 'diagram'>, words: readonly Token[]): Token[][] {
  const shapes = texts.map(({ box }) => ({ box: placeOnPage(origin, box), own: [] as Token[] }))
  for (const word of words) {
    const [{ page, box }] = word.chars
    if (page !== origin.page) continue
    const near = shapes.filter((shape) => distanceFrom(shape.box, box) < TOLERANCE)
    const [closest] = sortBy(near, [(shape) => distanceFrom(shape.box, box), (shape) => areaOf(shape.box)])
    closest?.own.push(word)
  }
  return map(shapes, 'own')
}

/** Where the words read like a text, one after the other. */
function findText(text: string, words: readonly Token[]): Token[][] {
  return words.flatMap((word, index) => {
    if (!text.startsWith(word.text)) return []
    let [read, end] = ['', index]
    while (read.length < text.length && end < words.length) read += plainText([words[end++]])
    return read === text ? [words.slice(index, end)] : []
  })
}

const placeOf = (words: readonly Token[]) => boxAround(words.flatMap(({ chars }) => chars))

/** The origins with which words stand in the middle of their shape, or at its top or its left. */
function originsFor({ stretch }: Diagram, stated: Box, words: readonly Token[]): Origin[] {
  const [{ page }] = words[0].chars
  const own = placeOf(words)
  return compact([AS_STATED, stretch]).flatMap((scale) => {
    const box = placeOnPage({ x: 0, y: 0, scale }, stated)
    return [centerX(own) - centerX(box), own[0] - box[0] - INSETS[0]].flatMap((x) =>
      [centerY(own) - centerY(box), own[1] - box[1] - INSETS[1]].map((y) => ({ page, x, y, scale })),
    )
  })
}

/** What is drawn in some diagrams. Each edge of it is one of a stated shape: a tick beside them stays by itself. */
export function findShapes(placed: readonly Omit<PlacedDiagram, 'texts'>[], drawn: readonly Token[]): Token[] {
  return drawn.filter(({ chars: [place] }) => {
    const shapes = placed
      .filter(({ origin }) => origin.page === place.page)
      .flatMap(({ diagram, origin }) => diagram.shapes.map((shape) => placeOnPage(origin, shape)))
    return place.box.every((edge, side) => shapes.some((shape) => Math.abs(shape[side] - edge) < ROOM))
  })
}

/** The shapes of which a print has the text, with the words of that. */
const findSame = (texts: readonly ShapeText[], origin: Origin, words: readonly Token[]) =>
  wordsIn({ texts, origin }, words).flatMap((own, index) =>
    plainText(own) === texts[index].text ? [{ stated: texts[index].box, printed: placeOf(own), words: own }] : [],
  )

/**
 * Where a print may have a diagram, the likeliest first: its texts stand there as the Word document places them, and most
 * is drawn like its shapes.
 */
export function findOrigins(
  diagram: Diagram,
  texts: readonly ShapeText[],
  words: readonly Token[],
  drawn: readonly Token[],
): { origin: Origin; words: Token[] }[] {
  const fewest = Math.min(Math.max(HALF * texts.length, FEWEST), ENOUGH, texts.length)
  const printed = texts.map(({ box, text }) => ({ box, found: findText(text, words) }))
  const wordsByPage = groupBy(words, ({ chars }) => chars[0].page)
  const landmarks = sortBy(printed, 'found.length').filter(({ found }) => found.length > 0)
  const origins = landmarks
    .slice(0, LANDMARKS)
    .flatMap(({ box, found }) => found.flatMap((own) => originsFor(diagram, box, own)))
    .map((origin) => ({ origin, same: findSame(texts, origin, wordsByPage[origin.page]) }))
    .filter(({ same }) => same.length >= fewest)
    .flatMap(({ origin, same }) => {
      const fitted = origin.scale === AS_STATED ? origin : fitDiagram(origin, same)
      return fitted ? [{ origin: fitted, same: same.length, words: same.flatMap((own) => own.words) }] : []
    })
  const countShapes = ({ origin }: { origin: Origin }) => findShapes([{ diagram, origin }], drawn).length
  return sortBy(origins, [({ same }) => -same, (own) => -countShapes(own), 'origin.page', 'origin.y'])
}
