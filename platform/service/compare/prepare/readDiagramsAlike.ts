import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { difference, map, partition, uniq } from 'lodash-es'
import { classifyPassage } from '../../documents/classifyPassage'
import { type Passage, tokensOf } from '../../documents/Passage'
import type { ReadDocument } from '../../documents/ReadDocument'
import { isPicture, type Token } from '../../documents/Token'
import { findDiagrams } from './findDiagrams'
import { findShapes, type PlacedDiagram, plainText, type ShapeText, wordsIn } from './findOrigins'
import { replaceTokens } from './replaceTokens'

/** Texts of a Word document in diagrams that have no other text between them. */
const stretchesOf = ({ body }: ReadDocument): Passage[][] =>
  splitBefore([...body], ({ place }, [first]) => !place !== !first.place).filter(([first]) => first.place)

/** The words of a text in its paragraphs, where it says the same. */
function splitLike({ paragraphs, text }: ShapeText, words: Token[]): Token[][] {
  if (plainText(words) !== text) return [words]
  let end = 0
  return paragraphs.map((paragraph) => {
    const start = end
    while (end < words.length && plainText(words.slice(start, end)).length < paragraph.length) end += 1
    return words.slice(start, end)
  })
}

/** The words in some diagrams, paragraph by paragraph as the Word document has them. */
function readTexts(stretch: readonly Passage[], placed: readonly PlacedDiagram[], words: readonly Token[]): Token[][] {
  const read = new Map<Box, Token[][]>()
  for (const own of placed) {
    const parts = wordsIn(own, words)
    for (const [index, text] of own.texts.entries()) read.set(text.box, splitLike(text, parts[index]))
  }
  return uniq(map(stretch, 'place.box'))
    .flatMap((box) => read.get(box) ?? [])
    .filter((own) => own.length > 0)
}

/**
 * A print with the texts of diagrams as the Word document has them, shape by shape. What is drawn there becomes one
 * picture, since lines and boxes can't be compared with those that Word states.
 */
export function readDiagramsAlike(print: ReadDocument, word: ReadDocument): ReadDocument {
  const stretches = print.pages.length > 0 ? stretchesOf(word) : []
  if (stretches.length === 0) return print
  const known = new Set(tokensOf(word.body).map(({ hash }) => hash))
  const tokens = tokensOf(print.body)
  let [pictures, words] = partition(tokens, isPicture)
  /** What stands in the place of a token. */
  const readings = new Map<Token, Passage[]>()
  const taken = new Set<Token>()
  function replace(own: readonly Token[], parts: Token[][]) {
    const all = new Set(own)
    const first = tokens.find((token) => all.has(token))
    if (!first) return
    for (const token of own) {
      token.isFloating = true
      taken.add(token)
    }
    readings.set(
      first,
      parts.map((part) => classifyPassage(part, false)),
    )
  }
  for (const stretch of stretches) {
    const drawn = pictures.filter(({ hash }) => !known.has(hash))
    const placed = findDiagrams(stretch, words, drawn)
    const shapes = findShapes(placed, drawn)
    const picture = shapes.slice(0, 1).map((shape) => [{ ...shape, chars: shapes.flatMap(({ chars }) => chars) }])
    const isPlaced = ({ place }: Passage) => placed.some(({ diagram }) => diagram === place?.diagram)
    // what was not found keeps its place between the others
    const parts = splitBefore([...stretch], (passage, [first]) => isPlaced(passage) !== isPlaced(first))
    const [first = [], ...others] = parts
      .filter(([passage]) => isPlaced(passage))
      .map((part) => readTexts(part, placed, words))
    replace([...shapes, ...first.flat()], [...picture, ...first])
    for (const own of others) replace(own.flat(), own)
    words = difference(words, first.flat(), others.flat(2))
    pictures = difference(pictures, shapes)
  }
  const rest = replaceTokens(print.body, (own) => own.filter((token) => !taken.has(token)))
  const body = print.body.flatMap((passage) => [
    ...passage.tokens.flatMap((token) => readings.get(token) ?? []),
    ...(passage.tokens.every((token) => taken.has(token)) ? [] : rest.splice(0, 1)),
  ])
  return { ...print, body }
}
