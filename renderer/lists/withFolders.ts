import type { CompareRecord } from '@/session/protocol/CompareRecord'

const SIDES = [1, 2] as const

/**
 * The server names a document of a folder by its path. Its own name is what a row shows, with the subfolder beside it:
 * "北京/合同.pdf" is 合同.pdf in 北京. A path may begin with the folder itself, which says nothing new.
 */
export function withFolders(row: CompareRecord, { name1, name2 }: Pick<CompareRecord, 'name1' | 'name2'>) {
  const split = { ...row }
  for (const side of SIDES) {
    const path = row[`name${side}`]?.split('/')
    if (!path) continue
    const top = side === 1 ? name1 : name2
    split[`name${side}`] = path.pop()
    split[`folder${side}`] = path.slice(path[0] === top ? 1 : 0).join('/')
  }
  return split
}
