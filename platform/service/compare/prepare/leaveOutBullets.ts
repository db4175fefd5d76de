import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import type { Passage } from '../../documents/Passage'
import type { ReadDocument } from '../../documents/ReadDocument'

/** The private codes are those of the usual symbol fonts. Ticks and boxes are none of these: they say something. */
const BULLET = /^[•◦▪‣·\uf0b7\uf0a7]$/
/** Fewer bullets one below the other may mark what was chosen. */
const LEAST_ITEMS = 3

const hasBullet = ({ tokens }: Passage) => tokens.length > 0 && BULLET.test(tokens[0].text)
const isItem = (passage: Passage) => passage.kind !== 'row' && passage.tokens.length > 1 && hasBullet(passage)

function withoutBullet(item: Passage): Passage {
  return { ...item, tokens: item.tokens.slice(1), numbering: Math.max(0, item.numbering - 1) }
}

function leaveOut(document: ReadDocument, other: ReadDocument): ReadDocument {
  // a Word document tells its bullets
  if (other.pages.length === 0 || other.body.some(hasBullet)) return document
  const runs = splitBefore(document.body, (passage, [first]) => isItem(passage) !== isItem(first))
  const isList = (run: Passage[]) => run.length >= LEAST_ITEMS && isItem(run[0])
  return { ...document, body: runs.flatMap((run) => (isList(run) ? run.map(withoutBullet) : run)) }
}

/** Takes the bullets off the items of lists where the other document is a PDF that has none as text: browsers draw them. */
export function leaveOutBullets(left: ReadDocument, right: ReadDocument): [ReadDocument, ReadDocument] {
  return [leaveOut(left, right), leaveOut(right, left)]
}
