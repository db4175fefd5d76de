import type { Run } from './OfficeDocument'

/** Character for character, so that the offsets in what was typed still hold. */
const toCapitals = (text: string) =>
  Array.from(text, (char) => {
    const capital = char.toUpperCase()
    return capital.length === char.length ? capital : char
  }).join('')

/** A run as its print shows it: small capitals are capitals there. */
export const asPrinted = (run: Run): Run => (run.format.isSmallCapitals ? { ...run, text: toCapitals(run.text) } : run)
