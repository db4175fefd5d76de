import type { HeldDocument } from './HeldDocument'

/** The documents that repeat an earlier one: its content, or its name and type. */
export function checkDuplicateFiles(list: readonly HeldDocument[]): { name: string; index: number }[] {
  const isSame = (a: HeldDocument, b: HeldDocument) =>
    a.contentHash === b.contentHash || (a.raw.name === b.raw.name && a.raw.type === b.raw.type)
  return list.flatMap((held, index) =>
    list.slice(0, index).some((earlier) => isSame(earlier, held)) ? [{ name: held.name, index }] : [],
  )
}
