import type { Run } from '../OfficeDocument'

/** They set a text from left to right, or end such a stretch. */
const MARKS = /[\u200e\u202a\u202c\u202d\u2066\u2069]/g
/** Letters and marks that run from the right. Among these the others count: "1 - 2" may read "2 - 1". */
const FROM_THE_RIGHT = /[\p{sc=Arabic}\p{sc=Hebrew}\u200f\u202b\u202e\u2067\u2068]/u

/** Takes the direction marks out of a paragraph that runs from left to right anyway: nobody sees them. */
export function dropIdleMarks(runs: readonly Run[]): void {
  if (runs.some(({ text }) => FROM_THE_RIGHT.test(text))) return
  for (const run of runs) run.text = run.text.replace(MARKS, '')
}
