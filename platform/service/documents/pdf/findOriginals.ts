import type { PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import { plainLineText } from './tokenizeLines'

const contentsOf = ({ blocks, pictures }: PageLayout) =>
  new Set([...blocks.flatMap(({ lines }) => lines.map(plainLineText)), ...pictures.map(({ hash }) => hash)])

/**
 * For each page the first one that says mostly the same, which may be itself. A form that is printed once for each party
 * repeats all that it says, prices and names too, and none of it is a header.
 */
export function findOriginals(pages: readonly PageLayout[]): number[] {
  const pagesWith = new Map<string, number[]>()
  const sizes: number[] = []
  return pages.map((layout, page) => {
    const contents = contentsOf(layout)
    const shared = new Map<number, number>()
    for (const content of contents) {
      for (const original of pagesWith.get(content) ?? []) shared.set(original, (shared.get(original) ?? 0) + 1)
    }
    sizes.push(contents.size)
    const [original] = [...shared].find(([other, count]) => 2 * count > Math.max(contents.size, sizes[other])) ?? []
    if (original !== undefined) return original
    for (const content of contents) pagesWith.set(content, [...(pagesWith.get(content) ?? []), page])
    return page
  })
}
