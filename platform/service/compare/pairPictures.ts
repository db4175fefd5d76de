import { diffArrays } from 'diff'
import { difference, partition, uniq, unzip } from 'lodash-es'
import { type Passage, type Table, tokensOf } from '../documents/Passage'
import { type ReadDocument, RUNNING_ZONES } from '../documents/ReadDocument'
import { isPicture, type Token } from '../documents/Token'

const picturesIn = (passages: readonly Passage[]) => tokensOf(passages).filter(isPicture)
const runningIn = (document: ReadDocument) => picturesIn(RUNNING_ZONES.flatMap((zone) => document[zone]))
const hashesOf = (tokens: readonly Token[]) => tokens.map(({ hash }) => hash)

/** The pictures of a Word document with those of its print that stand for them. */
type Pairs = Map<Token, Token>

function pairInOrder(word: readonly Token[], print: readonly Token[]): Pairs {
  const pairs: Pairs = new Map()
  let [i, j] = [0, 0]
  for (const { added, removed, count } of diffArrays(hashesOf(word), hashesOf(print))) {
    if (!added && !removed) for (let at = 0; at < count; at++) pairs.set(word[i + at], print[j + at])
    if (!added) i += count
    if (!removed) j += count
  }
  return pairs
}

/** Whether a printed picture may be read before another: it stands further up, or on the left. */
function mayPrecede({ chars: [first] }: Token, { chars: [second] }: Token): boolean {
  if (first.page !== second.page) return first.page < second.page
  return first.box[1] < second.box[1] || first.box[2] <= second.box[0]
}

/** What stands side by side may be read row by row in one document and column by column in the other. */
function pairInColumns(word: readonly Token[], print: readonly Token[], pairs: Pairs): void {
  const printed = new Set(pairs.values())
  for (const [index, picture] of word.entries()) {
    if (pairs.has(picture)) continue
    const isInPlace = (own: Token) =>
      word.every((other, at) => {
        const stands = pairs.get(other)
        return !stands || (at < index ? mayPrecede(stands, own) : mayPrecede(own, stands))
      })
    const found = print.find((own) => own.hash === picture.hash && !printed.has(own) && isInPlace(own))
    if (!found) continue
    pairs.set(picture, found)
    printed.add(found)
  }
}

/** Copies of passages with other tokens, or without some. What has none left is left out. */
function replaceTokens(passages: readonly Passage[], replace: (token: Token) => Token[]): Passage[] {
  const tables = new Map<Table, Table>()
  return passages.flatMap((passage) => {
    const tokens = passage.tokens.flatMap(replace)
    if (tokens.length === 0) return []
    const cells = passage.cells?.map((cell) => ({ ...cell, tokens: cell.tokens.flatMap(replace) }))
    const numbering = passage.tokens.slice(0, passage.numbering).flatMap(replace).length
    const copy = { ...passage, tokens, cells, numbering }
    if (passage.table) {
      copy.table = tables.get(passage.table) ?? { ...passage.table, rows: [] }
      copy.table.rows.push(copy)
      tables.set(passage.table, copy.table)
    }
    return [copy]
  })
}

/**
 * The pictures in the text that only one of the two has, of those that headers or footers show as well: a seal may stand
 * at the foot of each page, and beside a signature.
 */
function findUnmatched(word: ReadDocument, print: ReadDocument): Token[] {
  const inPrintedHeaders = new Set(hashesOf(runningIn(print)))
  return uniq(hashesOf(runningIn(word))).flatMap((hash) => {
    const [own, printed] = [word, print].map(({ body }) => picturesIn(body).filter((picture) => picture.hash === hash))
    // a header that does not recur in the print stands in its text
    const isApart = inPrintedHeaders.has(hash)
    const others = isApart ? printed.length : Math.max(0, printed.length - 1)
    return own.length > others ? own.slice(others) : isApart ? printed.slice(own.length) : []
  })
}

/**
 * A Word document and a PDF, in either order, without the pictures that they have in common: Word ties a picture to a
 * paragraph or a cell, and prints it wherever there is room. What is left differs, also where it only changed places. Two
 * documents of one kind stay as they are.
 */
export function pairPictures(left: ReadDocument, right: ReadDocument): [ReadDocument, ReadDocument] {
  if (left.pages.length > 0 === right.pages.length > 0) return [left, right]
  const documents = [left, right]
  const pictures = documents.map((document) => [...picturesIn(document.body), ...runningIn(document)])
  const [inLeft, inRight] = pictures.map((own) => new Set(hashesOf(own)))
  const inBoth = pictures.map((own) => own.filter(({ hash }) => inLeft.has(hash) && inRight.has(hash)))
  // a header's picture stands on every page of the print, or in the text of a single one
  const running = new Set(hashesOf(documents.flatMap(runningIn)))
  const [recurring, others] = unzip(inBoth.map((own) => partition(own, ({ hash }) => running.has(hash))))
  const isReversed = left.pages.length > 0
  const [word, print] = isReversed ? others.toReversed() : others
  const pairs = pairInOrder(word, print)
  pairInColumns(word, print, pairs)

  const unmatched = isReversed ? findUnmatched(right, left) : findUnmatched(left, right)
  const leftOut = new Set([...difference(recurring.flat(), unmatched), ...pairs.keys(), ...pairs.values()])
  const moved = new Map(word.map((picture) => [picture, { ...picture, hash: `${picture.hash} moved` }]))
  const replace = (token: Token) => (leftOut.has(token) ? [] : [moved.get(token) ?? token])
  const withoutShared = (document: ReadDocument): ReadDocument => ({
    ...document,
    body: replaceTokens(document.body, replace),
    page_header: replaceTokens(document.page_header, replace),
    page_footer: replaceTokens(document.page_footer, replace),
  })
  return [withoutShared(left), withoutShared(right)]
}
