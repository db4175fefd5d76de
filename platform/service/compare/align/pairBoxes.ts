import { tokensOf } from '../../documents/Passage'
import { isPicture, keyOf, type Token } from '../../documents/Token'
import type { Counterparts } from './Counterparts'

/** A text box that keeps its place on the page. */
const isInBox = (token: Token) => token.node !== undefined && token.isFloating && !isPicture(token)
/** Neither a picture nor the text of a diagram, which stands in its place. */
const isPrinted = (token: Token) => token.node === undefined && !token.isFloating

/** Whether a text box stands for a text of its print, which may have it behind other paragraphs. */
export function isPrintedBox({ left, right }: Counterparts): boolean {
  const [[own], [other]] = [tokensOf(left), tokensOf(right)]
  return Boolean(own && other) && [own, other].some(isInBox) && [own, other].some(isPrinted)
}

const isPaired = ({ left, right }: Counterparts) => left.length > 0 && right.length > 0

/** What the pairs say that have no counterpart, if all their words are of one kind. */
const findLonely = (pairs: readonly Counterparts[], isOfKind: (token: Token) => boolean | undefined) =>
  pairs.map((pair) => {
    const words = isPaired(pair) ? [] : tokensOf([...pair.left, ...pair.right])
    return words.length > 0 && words.every(isOfKind) ? words.map(keyOf).join('') : undefined
  })

/** How many texts from two places on say the same when they are read one after the other, if they come to that. */
function countSame(boxes: readonly (string | undefined)[], box: number, texts: typeof boxes, text: number) {
  let [own, other] = ['', '']
  for (let [i, j] = [box, text]; ; ) {
    const next = own.length <= other.length ? boxes[i++] : texts[j++]
    if (!next) return undefined
    if (own.length <= other.length) own += next
    else other += next
    if (!own.startsWith(other) && !other.startsWith(own)) return undefined
    if (own === other) return { boxes: i - box, texts: j - text }
  }
}

/** Whether each text box is printed at the height of its page that the file states, if it does. */
function standsAsStated({ left, right }: Counterparts): boolean {
  const passages = [...left, ...right]
  const isAt = (top: number, bottom: number) => (token: Token) =>
    token.chars.some(({ box }) => box[3] > top && box[1] < bottom)
  return passages.every(({ heights }) => !heights || tokensOf(passages).some(isAt(...heights)))
}

/** Parts a text box from the same text at another height of the page, even where that is read in the same turn. */
const partMoved = (pair: Counterparts): Counterparts[] =>
  !isPaired(pair) || standsAsStated(pair)
    ? [pair]
    : [
        { left: pair.left, right: [] },
        { left: [], right: pair.right },
      ]

const pagesOf = ({ left, right }: Counterparts) =>
  tokensOf([...left, ...right]).flatMap(({ chars }) => chars.map(({ page }) => page))

/**
 * Pairs the text boxes of a Word document with what says the same in its print. The box is tied to one paragraph, but has a
 * place of its own on the page, before or behind others. Where it has passed another box, the two may have changed places.
 */
export function pairBoxes(aligned: readonly Counterparts[]): Counterparts[] {
  const pairs = aligned.flatMap(partMoved)
  const [boxes, texts] = [findLonely(pairs, isInBox), findLonely(pairs, isPrinted)]
  const isBox = ({ left, right }: Counterparts) => tokensOf([...left, ...right]).some(isInBox)
  const hasPassedBox = (from: number, to: number) =>
    pairs.slice(Math.min(from, to), Math.max(from, to)).some((pair) => isPaired(pair) && isBox(pair))
  const isParagraph = (pair: Counterparts) => isPaired(pair) && !isBox(pair)
  /** Whether a text is printed on a page of the paragraphs around a text box: it stands on that of the one it is tied to. */
  function isOnPageOf(box: number, text: Counterparts): boolean {
    const around = [pairs.slice(0, box).findLast(isParagraph), pairs.slice(box).find(isParagraph)]
    const pages = around.map((pair) => (pair ? pagesOf(pair) : []))
    if (pages.some(({ length }) => length === 0)) return true
    const [first, last] = [Math.min(...pages.flat()), Math.max(...pages.flat())]
    return pagesOf(text).some((page) => page >= first && page <= last)
  }
  const joined: (Counterparts | undefined)[] = [...pairs]
  let reached = 0
  for (const box of boxes.keys()) {
    if (!boxes[box]) continue
    for (let text = reached; text < texts.length; text++) {
      const same = countSame(boxes, box, texts, text)
      if (!same || hasPassedBox(box, text)) continue
      const own = [...pairs.slice(box, box + same.boxes), ...pairs.slice(text, text + same.texts)]
      const pair = { left: own.flatMap(({ left }) => left), right: own.flatMap(({ right }) => right) }
      if (!standsAsStated(pair) || !isOnPageOf(box, pair)) continue
      joined.fill(undefined, box, box + same.boxes).fill(undefined, text, text + same.texts)
      joined[text] = pair
      boxes.fill(undefined, box, box + same.boxes)
      reached = text + same.texts
      break
    }
  }
  return joined.filter((pair) => pair !== undefined)
}
