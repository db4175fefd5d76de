import { centerX } from '@platform/pdf-engine/layout/boxes'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import type { Token } from '../../documents/Token'
import type { PlacedWord } from './placeWords'

/** In signs: a table has fewer narrow columns side by side. */
const LEAST = 6
// In em.
const WIDEST_STEP = 3
/** The boxes of one number are as wide as each other. */
const SAME_STEP = 0.2

const isSign = ({ token }: PlacedWord) => /^[A-Z\d]$/i.test(token.text)
const stepTo = (word: PlacedWord, before: PlacedWord) => (centerX(word.box) - centerX(before.box)) / word.em

/**
 * The signs of each number that is written one in a box, such as an account's, with the first of them. They stand together,
 * as those of a word do.
 */
export function findSpeltOut(lines: readonly PlacedWord[][]): Map<Token, Token> {
  const runs = lines.flatMap((line) =>
    splitBefore(line, (word, run) => {
      const [first, second = word] = run
      const step = stepTo(word, run[run.length - 1])
      return !isSign(word) || !isSign(first) || step > WIDEST_STEP || Math.abs(step - stepTo(second, first)) > SAME_STEP
    }),
  )
  const numbers = runs.filter((run) => run.length >= LEAST)
  return new Map(numbers.flatMap((run) => run.map(({ token }): [Token, Token] => [token, run[0].token])))
}
