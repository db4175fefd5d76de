import type { PageLayout } from '@platform/pdf-engine/layout/PageLayout'

/** A title is set at least this much larger than the body, unless it is numbered as a chapter or a clause. */
export const TITLE_SIZE = 1.1

/** The size in which most of the text is set. */
export function bodySizeOf(pages: readonly PageLayout[]): number {
  const counts = new Map<number, number>()
  for (const { fontSize, chars } of pages.flatMap(({ blocks }) => blocks.flatMap(({ lines }) => lines))) {
    counts.set(fontSize, (counts.get(fontSize) ?? 0) + chars.length)
  }
  return [...counts].sort((a, b) => b[1] - a[1])[0]?.[0] ?? 0
}
