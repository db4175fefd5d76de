import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import type { Run } from './OfficeDocument'

/** Character for character, so that the offsets in what was typed still hold. */
const toCapitals = (text: string) =>
  Array.from(text, (char) => {
    const capital = char.toUpperCase()
    return capital.length === char.length ? capital : char
  }).join('')

/** A text is raised over the one beside it, as in "m²". A line of which all is raised looks like any other. */
function levelLine(line: readonly Run[]): readonly Run[] {
  const scripts = new Set(line.flatMap(({ text, object, format }) => (object || !text.trim() ? [] : format.script)))
  if (scripts.size !== 1 || scripts.has(undefined)) return line
  return line.map((run) => ({ ...run, format: { ...run.format, script: undefined } }))
}

/** A paragraph's runs as their print shows them: small capitals are capitals there. */
export const asPrinted = (runs: readonly Run[]): Run[] =>
  splitBefore(runs, ({ text }) => text === '\n')
    .flatMap(levelLine)
    .map((run) => (run.format.isSmallCapitals ? { ...run, text: toCapitals(run.text) } : run))
