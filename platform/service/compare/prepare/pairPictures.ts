import { diffArrays } from 'diff'
import { difference, partition, reject, sortBy, uniq, unzip } from 'lodash-es'
import { type Passage, tokensOf } from '../../documents/Passage'
import { type ReadDocument, RUNNING_ZONES } from '../../documents/ReadDocument'
import { isPicture, type Token } from '../../documents/Token'
import { leaveOutTables } from './leaveOutTables'
import { replaceTokens } from './replaceTokens'

const picturesIn = (passages: readonly Pick<Passage, 'tokens'>[]) => tokensOf(passages).filter(isPicture)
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

/**
 * Whether a printed picture may be read before another: it stands further up, or on the left. A seal that lies on a
 * signature may be either.
 */
function mayPrecede({ chars: [first] }: Token, { chars: [second] }: Token): boolean {
  if (first.page !== second.page) return first.page < second.page
  const [a, b] = [first.box, second.box]
  return a[1] < b[1] || a[2] <= b[0] || (a[0] < b[2] && a[1] < b[3])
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

/** Pictures among the words of a line, where their order counts: a tick before its answer. */
function picturesInLines({ body }: ReadDocument): Token[] {
  const texts = body.flatMap((passage): Pick<Passage, 'tokens'>[] => passage.cells ?? [passage])
  // a print has those that need more room between its lines, at a place without characters
  const isInLine = ({ isFloating, chars: [place] }: Token) => !isFloating && place?.line.chars.length !== 0
  return texts.filter(({ tokens }) => !tokens.every(isPicture)).flatMap((text) => picturesIn([text]).filter(isInLine))
}

/** Without lines between its cells, a print doesn't tell in which of them a picture stands. */
const picturesInCells = ({ body }: ReadDocument) => picturesIn(body.filter(({ table }) => table && !table.isSpaced))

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
 * The pictures in passages of a Word document of which the print lacks one, or has it elsewhere. It has each picture of such a
 * row by itself: with the unchanged ones in it, the whole row would be listed.
 */
const picturesInChangedRows = ({ body }: ReadDocument, pairs: Pairs) =>
  picturesIn(body.filter((passage) => !picturesIn([passage]).every((picture) => pairs.has(picture))))

/**
 * A Word document and a PDF, in either order, without the pictures that both have and whose place says nothing: headers show
 * them on every page, or Word only ties them to a paragraph and prints them wherever there is room. Those that are set like
 * characters stay, since there they say something: a tick, a signature. Two documents of one kind stay as they are.
 */
export function pairPictures(first: ReadDocument, second: ReadDocument): [ReadDocument, ReadDocument] {
  if (first.pages.length > 0 === second.pages.length > 0) return [first, second]
  const isReversed = first.pages.length > 0
  const [word, pdf] = isReversed ? [second, first] : [first, second]
  const print = leaveOutTables(pdf, word)
  const documents = [word, print]
  const pictures = documents.map((document) => [...picturesIn(document.body), ...runningIn(document)])
  const [inWord, inPrint] = pictures.map((own) => new Set(hashesOf(own)))
  const inBoth = pictures.map((own) => own.filter(({ hash }) => inWord.has(hash) && inPrint.has(hash)))
  // a header's picture stands on every page of the print, or in the text of a single one
  const running = new Set(hashesOf(documents.flatMap(runningIn)))
  const [recurring, [stated, printed]] = unzip(inBoth.map((each) => partition(each, ({ hash }) => running.has(hash))))
  const pairs = pairInOrder(stated, printed)
  pairInColumns(stated, printed, pairs)

  const [inLines, inCells] = [picturesInLines, picturesInCells].map((find) => new Set(documents.flatMap(find)))
  const areIn = (places: ReadonlySet<Token>) => (pair: readonly Token[]) => pair.every((picture) => places.has(picture))
  const [inDrawnCells, others] = partition(reject([...pairs], areIn(inLines)), areIn(inCells))
  const inChangedRows = new Set(picturesInChangedRows(word, pairs))
  const placeless = others.filter(([picture]) => picture.isFloating || inChangedRows.has(picture))
  const leftOut = new Set([...difference(recurring.flat(), findUnmatched(word, print)), ...placeless.flat()])
  const loose = new Set(inDrawnCells.flat())
  const drawn = new Set(hashesOf(printed.filter((picture) => inCells.has(picture))))
  const tellsPlace = (picture: Token) => inLines.has(picture) || (inCells.has(picture) && drawn.has(picture.hash))
  // without the picture that it has changed places with, it would seem to be where it was
  const exchanged = new Map(
    stated
      .filter((picture) => !pairs.has(picture) && !tellsPlace(picture))
      .map((picture) => [picture, { ...picture, hash: `${picture.hash} moved` }]),
  )
  function replace(tokens: Token[]): Token[] {
    const kept = tokens.filter((token) => !leftOut.has(token)).map((token) => exchanged.get(token) ?? token)
    // a print may have a cell's picture above or below its text
    const [words, behind] = partition(kept, (token) => !loose.has(token))
    return [...words, ...sortBy(behind, 'hash')]
  }
  const withoutShared = (document: ReadDocument): ReadDocument => ({
    ...document,
    body: replaceTokens(document.body, replace),
    page_header: replaceTokens(document.page_header, replace),
    page_footer: replaceTokens(document.page_footer, replace),
  })
  return isReversed ? [withoutShared(print), withoutShared(word)] : [withoutShared(word), withoutShared(print)]
}
