import { minBy } from 'lodash-es'
import { keyOf, type Token } from '../../documents/Token'
import type { Entry } from './findLists'

/** In tokens: so much of an entry's end, or of its start, tells it from the others of its list. */
const LONGEST_END = 6
/** Words that recur in more places tell nothing, and would take long to look up. */
const MOST_PLACES = 1000

/** Two entries that are read one after the other. */
export type Step = [Entry, Entry]
/** Gives the numbers of the texts that have such a step. */
export type FindStep = (step: Step) => number[]

export function findStepsIn(texts: Token[][]): FindStep {
  const words = texts.flatMap((tokens, text) => [...tokens.map(keyOf), ''].map((word) => ({ word, text })))
  const places = new Map<string, number[]>()
  for (const [place, { word }] of words.entries()) {
    const known = places.get(word)
    if (known) known.push(place)
    else places.set(word, [place])
  }
  return ([before, after]) => {
    const wanted = [...before.tokens.slice(-LONGEST_END), ...after.tokens.slice(0, LONGEST_END)].map(keyOf)
    const known = wanted.map((word, at) => ({ at, own: places.get(word) ?? [] }))
    const rarest = minBy(known, ({ own }) => own.length)
    if (!rarest || rarest.own.length > MOST_PLACES) return []
    return rarest.own
      .filter((place) => wanted.every((word, at) => words[place - rarest.at + at]?.word === word))
      .map((place) => words[place].text)
  }
}
