import type { DiffPart } from './diffTexts'

/** Unchanged text, and what is removed and added behind it. All in code points. */
interface Step {
  kept: string[]
  removed: string[]
  added: string[]
}

/**
 * Picks, among equally short lists of changes, the one that a person would have made. A search by characters keeps every
 * letter as early as it can: it scatters one deleted phrase over the same letters in it, and cuts into words.
 */
export function slideChanges(parts: readonly DiffPart[]): DiffPart[] {
  const steps = toSteps(parts)
  for (let at = steps.length - 2; at > 0; at--)
    if (joinWithPrevious(steps[at - 1], steps[at], steps[at + 1])) steps.splice(at, 1)
  for (let at = 0; at < steps.length - 1; at++)
    slideToWordStart(steps[at], steps[at + 1], at === 0, at === steps.length - 2)
  return steps
    .flatMap(({ kept, removed, added }) => [
      toPart(kept),
      { ...toPart(removed), removed: true },
      { ...toPart(added), added: true },
    ])
    .filter(({ count }) => count > 0)
}

export function toPart(chars: readonly string[]): DiffPart {
  return { value: chars.join(''), count: chars.length }
}

/** The last step has no change. */
function toSteps(parts: readonly DiffPart[]): Step[] {
  const steps: Step[] = [{ kept: [], removed: [], added: [] }]
  const beginStep = () => {
    const { removed, added } = steps[steps.length - 1]
    if (removed.length || added.length) steps.push({ kept: [], removed: [], added: [] })
  }
  for (const { value, added, removed } of parts) {
    const field = added ? 'added' : removed ? 'removed' : 'kept'
    if (field === 'kept') beginStep()
    const step = steps[steps.length - 1]
    step[field] = [...step[field], ...value]
  }
  beginStep()
  return steps
}

/** Whether a step removes or adds text; nothing for a replacement, which cannot slide. */
function kindOf({ removed, added }: Step): 'removed' | 'added' | undefined {
  if (!added.length) return 'removed'
  return removed.length ? undefined : 'added'
}

/** A change that ends with the very text before it can swallow that text, and give up its own end instead. */
function joinWithPrevious(previous: Step, step: Step, next: Step): boolean {
  const kind = kindOf(step)
  if (!kind || kindOf(previous) !== kind) return false
  const stretch = [...step.kept, ...step[kind]]
  const { length } = step[kind]
  if (!step.kept.every((char, at) => char === stretch[length + at])) return false
  previous[kind] = [...previous[kind], ...stretch.slice(0, length)]
  next.kept = [...step.kept, ...next.kept]
  return true
}

/** Slides a change to the start of a word, but never up to a neighbouring change. */
function slideToWordStart(step: Step, next: Step, isFirst: boolean, isLast: boolean): void {
  const kind = kindOf(step)
  if (!kind) return
  const text = [...step.kept, ...step[kind], ...next.kept]
  const { length } = step[kind]
  let start = step.kept.length
  const lastStart = text.length - length - (isLast ? 0 : 1)
  while (start < lastStart && text[start] === text[start + length]) start++
  while (start > 0 && text[start - 1] !== ' ') {
    if (text[start - 1] !== text[start - 1 + length] || (start === 1 && !isFirst)) return
    start--
  }
  step.kept = text.slice(0, start)
  step[kind] = text.slice(start, start + length)
  next.kept = text.slice(start + length)
}
