import type { CompareRecord } from '@/session/protocol/CompareRecord'

/** The server names a document by its path inside the folder. */
export function withBareNames(row: CompareRecord): CompareRecord {
  return { ...row, name1: row.name1?.split('/').at(-1), name2: row.name2?.split('/').at(-1) }
}
