import { toReadingFrame } from '@platform/pdf-engine/layout/boxes'
import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { sortBy } from 'lodash-es'
import { type Passage, tokensOf } from '../../documents/Passage'
import { isPicture, keyOf, type Token, textOf } from '../../documents/Token'
import type { Counterparts } from './Counterparts'

/** In em, tuned on agreements with two to four signatures beside each other: no line of theirs is longer. */
const LONGEST_LINE = 22
/** In em: what stands so far apart are two columns. */
const LEAST_GUTTER = 0.9

/** A picture, or what stands together on a line. */
interface Piece {
  passage: Passage
  box: Box
  em: number
  page: number
}

function piecesOf({ tokens }: Passage): Piece[] {
  const lines = splitBefore(
    tokens,
    (token, [first]) => isPicture(token) || token.chars[0]?.line !== first.chars[0]?.line,
  )
  return lines.map((own) => {
    const chars = own.flatMap((token) => token.chars)
    const [{ page, line }] = chars
    const boxes = chars.map(({ box }) => toReadingFrame(box, line.direction))
    const edge = (side: number, pick: (...values: number[]) => number) => pick(...boxes.map((box) => box[side]))
    const box: Box = [edge(0, Math.min), edge(1, Math.min), edge(2, Math.max), edge(3, Math.max)]
    return { passage: { kind: 'paragraph', tokens: own, numbering: 0 }, box, em: line.fontSize, page }
  })
}

const isPlaced = ({ chars }: Token) => chars.length > 0
const wordsOf = (side: readonly Passage[]) => tokensOf(side).map(keyOf).join(' ')
const isChanged = ({ left, right }: Counterparts) => wordsOf(left) !== wordsOf(right)
const countPictures = (side: readonly Passage[]) => tokensOf(side).filter(isPicture).length
const lacksPicture = ({ left, right }: Counterparts) => countPictures(left) !== countPictures(right)

/** A signature, a name, a role or a date. A bare number says something by its row: it must not leave that unseen. */
function isOfSignature(passage: Passage): boolean {
  return (
    passage.tokens.length > 0 &&
    passage.tokens.every(isPlaced) &&
    piecesOf(passage).every(
      ({ passage: { tokens }, box, em }) =>
        isPicture(tokens[0]) || (/\p{L}/u.test(textOf(tokens)) && box[2] - box[0] <= LONGEST_LINE * em),
    )
  )
}

/** The columns of each page from the left, each from top to bottom. */
function readColumns(passages: Passage[]): Passage[][] {
  const pages = splitBefore(sortBy(passages.flatMap(piecesOf), 'page'), ({ page }, [first]) => page !== first.page)
  return pages.flatMap((pieces) =>
    splitBefore(sortBy(pieces, 'box.0'), ({ box, em }, column) => {
      return box[0] - Math.max(...column.map((piece) => piece.box[2])) > LEAST_GUTTER * em
    }).map((column) => sortBy(column, 'box.1').map(({ passage }) => passage)),
  )
}

type Align = (gap: Counterparts) => Counterparts[]

/** Nothing where the columns can't be told, or where that leaves no fewer changes. */
function alignColumns(pairs: Counterparts[], align: Align): Counterparts[] | undefined {
  const left = readColumns(pairs.flatMap((pair) => pair.left))
  const right = readColumns(pairs.flatMap((pair) => pair.right))
  if (left.length !== right.length) return undefined
  // a name in a column without signatures belongs to its row: it may have moved to another person's
  if (left.some((column, index) => countPictures([...column, ...right[index]]) === 0)) return undefined
  const aligned = left.flatMap((column, index) => align({ left: column, right: right[index] }))
  return aligned.filter(isChanged).length < pairs.filter(isChanged).length ? aligned : undefined
}

/**
 * Signatures beside each other are read row by row. Where one is missing, the names below it move up into other rows:
 * read column by column they are still in their places. `align` aligns two lists of passages.
 */
export function alignSignatures(pairs: Counterparts[], align: Align): Counterparts[] {
  if (!pairs.some(lacksPicture)) return pairs
  const areSignatures = pairs.map(({ left, right }) => [...left, ...right].every(isOfSignature))
  const runs = splitBefore([...pairs.entries()], ([index]) => !areSignatures[index] || !areSignatures[index - 1])
  return runs.flatMap((run) => {
    const own = run.map(([, pair]) => pair)
    if (own.filter(isChanged).length < 2 || !own.some(lacksPicture)) return own
    // unchanged text above or below may reach across the columns, but unchanged signatures belong to them
    const isPart = (pair: Counterparts) => isChanged(pair) || countPictures([...pair.left, ...pair.right]) > 0
    const [first, last] = [own.findIndex(isPart), own.findLastIndex(isPart)]
    const signatures = own.slice(first, last + 1)
    return [...own.slice(0, first), ...(alignColumns(signatures, align) ?? signatures), ...own.slice(last + 1)]
  })
}
