import type { DiffTypeGroup } from '@/store/formatDiff'

/** Groups that go by one name. The first stands for them all. */
export type Namesakes = [DiffTypeGroup, ...DiffTypeGroup[]]

/** A change and a replacement have the same name, and nobody could choose between two entries that read alike. */
export function mergeNamesakes(groups: readonly DiffTypeGroup[]): Namesakes[] {
  const byName = new Map<string, Namesakes>()
  for (const group of groups) {
    const name = group.text || group.type
    const namesakes = byName.get(name)
    if (namesakes) namesakes.push(group)
    else byName.set(name, [group])
  }
  return [...byName.values()]
}
