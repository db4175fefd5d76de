import type { BookmarkRecord } from '@engine/commands/results'

export interface BookmarkNode extends Omit<BookmarkRecord, 'children'> {
  children: BookmarkNode[]
}

/** Nests the engine's flat list. A record whose parent is not in the list is a root. */
export function buildBookmarkTree(records: readonly BookmarkRecord[]): BookmarkNode[] {
  const nodes = records.map((record): BookmarkNode => ({ ...record, children: [] }))
  const byIndex = new Map(nodes.map((node) => [node.index, node]))
  const roots: BookmarkNode[] = []
  for (const node of nodes) {
    const siblings = byIndex.get(node.parent)?.children ?? roots
    siblings.push(node)
  }
  return roots
}
