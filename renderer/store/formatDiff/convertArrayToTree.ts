interface OutlineEntry {
  /** 1 for the top. */
  level: number
  /** Not empty exactly when deeper entries that belong to this one follow it. */
  children: readonly unknown[]
}

export type OutlineNode<T> = Omit<T, 'children'> & { children: OutlineNode<T>[] }

/** Nests a flat outline: each entry's `children` is replaced, in place, by its subtree. */
export function convertArrayToTree<T extends OutlineEntry>(list: readonly T[], level = 1): OutlineNode<T>[] {
  const collect = (start: number, wanted: number): OutlineNode<T>[] => {
    const nodes: OutlineNode<T>[] = []
    for (let index = start; index < list.length && list[index].level >= wanted; index++) {
      const entry = list[index]
      if (entry.level > wanted) continue
      const children = entry.children.length > 0 ? collect(index + 1, wanted + 1) : []
      nodes.push(Object.assign(entry, { children }))
    }
    return nodes
  }
  return collect(0, level)
}
