import { sumBy } from 'lodash-es'
import type { Stretch } from './CountedText'

export const lengthOf = ({ from, to }: Stretch) => to - from

/** Puts stretches in order, with those that touch or overlap made one. */
export function joinStretches(stretches: readonly Stretch[]): Stretch[] {
  if (stretches.length === 1) return [...stretches]
  const joined: Stretch[] = []
  for (const { from, to } of stretches.toSorted((a, b) => a.from - b.from)) {
    const last = joined.at(-1)
    if (last && from <= last.to) last.to = Math.max(last.to, to)
    else joined.push({ from, to })
  }
  return joined
}

/** How many words the stretches have. One that lies in several counts once. */
export const countWords = (stretches: readonly Stretch[]) => sumBy(joinStretches(stretches), lengthOf)
