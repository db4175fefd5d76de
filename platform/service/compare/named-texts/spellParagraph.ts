import { NUMBER } from '../../documents/pdf/pageNumbers'
import type { NamedParagraph, PageField } from '../../documents/WordSection'
import { wordingOf } from './wordingOf'

/** The numbers printed on a page that may stand for each field. */
export type PageNumbers = Record<PageField, readonly string[]>

/** A paragraph's wording on one page, and where in it the page's own numbers stand. */
export interface Spelling {
  wording: string
  numbers: readonly [from: number, to: number][]
}

/** The ways in which a page may spell a paragraph. None where it lacks the number for a field. */
export function spellParagraph({ pieces }: NamedParagraph, printed: PageNumbers): Spelling[] {
  return pieces.reduce<Spelling[]>(
    (spellings, { text, field }) =>
      spellings.flatMap(({ wording, numbers }): Spelling[] => {
        if (!field) return [{ wording: wording + wordingOf(text), numbers }]
        return printed[field].map((number) => {
          // a field may write signs around the number: "- 1 -"
          const whole = wording + wordingOf(text.replace(NUMBER, number))
          return { wording: whole, numbers: [...numbers, [wording.length, whole.length]] }
        })
      }),
    [{ wording: '', numbers: [] }],
  )
}
