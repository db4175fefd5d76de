import { posix } from 'node:path'

/** Makes file names differ, in any letter case: a second "a.pdf" becomes "a (2).pdf". */
export function numberEqualNames(names: readonly string[]): string[] {
  const lastNumbers = new Map<string, number>()
  return names.map((name) => {
    const extension = posix.extname(name)
    const stem = name.slice(0, name.length - extension.length)
    let number = lastNumbers.get(name.toLowerCase()) ?? 1
    let unique = name
    while (lastNumbers.has(unique.toLowerCase())) unique = `${stem} (${++number})${extension}`
    lastNumbers.set(unique.toLowerCase(), 1).set(name.toLowerCase(), number)
    return unique
  })
}
