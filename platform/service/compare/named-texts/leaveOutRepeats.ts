import { centerY } from '@platform/pdf-engine/layout/boxes'
import type { LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { countBy, difference, groupBy, sortBy } from 'lodash-es'
import type { Passage } from '../../documents/Passage'
import type { ReadDocument } from '../../documents/ReadDocument'
import { textOf } from '../../documents/Token'
import type { FoundPassage } from './findNamedText'
import { wordingOf, wordingOfLine } from './wordingOf'

const countWordings = (texts: readonly Pick<Passage, 'tokens'>[]) =>
  countBy(texts, ({ tokens }) => wordingOf(textOf(tokens)))

/** The paragraphs of a Word document, also those that stand together in a cell. */
const paragraphsOf = ({ body }: ReadDocument) =>
  body
    .flatMap(({ tokens }) => splitBefore(tokens, ({ node }, [first]) => node?.id !== first.node?.id))
    .map((tokens) => ({ tokens }))

/** How many more texts with a wording the Word document has than the print, not counting some lines of that. */
function countMissing(own: ReadonlySet<LayoutLine>, print: ReadDocument, word: ReadDocument) {
  const rest = print.pages.flatMap(({ blocks }) =>
    blocks.flatMap(({ lines }) => lines.filter((line) => !own.has(line))),
  )
  const texts = print.body
    .flatMap((passage): Pick<Passage, 'tokens'>[] => passage.cells ?? [passage])
    .filter(({ tokens }) => !tokens.some(({ chars }) => own.has(chars[0]?.line)))
  const [inWord, inTexts, inLines] = [
    countWordings(paragraphsOf(word)),
    countWordings(texts),
    countBy(rest, wordingOfLine),
  ]
  return (wording: string) => (inWord[wording] ?? 0) - Math.max(inTexts[wording] ?? 0, inLines[wording] ?? 0)
}

/**
 * Leaves out what is text. That often repeats a header, as the title below it or the name of a party, and would pass for it
 * on a page that has none: so as many stay in the print as the Word document has in its text.
 */
export function leaveOutRepeats(
  found: readonly FoundPassage[],
  print: ReadDocument,
  word: ReadDocument,
): FoundPassage[] {
  const missing = countMissing(new Set(found.flatMap(({ lines }) => lines)), print, word)
  const distanceToMiddle = ({ page, lines: [{ box }] }: FoundPassage) =>
    Math.abs(centerY(box) - print.pages[page].height / 2)
  const wordingOfPassage = ({ lines }: FoundPassage) => lines.map(wordingOfLine).join('')
  // in place of an amount that is gone, a page's number would hide that
  const sayingMore = found.filter((own) => own.tokens.length > 0 || /\p{L}/u.test(wordingOfPassage(own)))
  const repeats = Object.entries(groupBy(sayingMore, wordingOfPassage)).flatMap(([wording, alike]) => {
    return sortBy(alike, distanceToMiddle).slice(0, Math.max(0, missing(wording)))
  })
  return difference(found, repeats)
}

/**
 * What passes for headers, since it stands at the top of most pages, but is a text that the Word document has about as often:
 * the line above the picture with which each chapter ends.
 */
export function findRecurringTexts(
  running: Iterable<LayoutLine>,
  print: ReadDocument,
  word: ReadDocument,
): LayoutLine[] {
  const lines = [...running]
  const missing = countMissing(new Set(lines), print, word)
  return Object.entries(groupBy(lines, wordingOfLine)).flatMap(([wording, alike]) =>
    /\p{L}/u.test(wording) && 2 * missing(wording) > alike.length ? alike : [],
  )
}
