import type { LayoutChar } from '@platform/pdf-engine/layout/PageLayout'
import type { ReadDocument } from './ReadDocument'
import { Refusal } from './Refusal'

/** The share of characters without a code from which on a document is refused. Below, the rest is worth comparing. */
const MOST_NAMELESS = 0.1

function* charsOf({ pages }: ReadDocument): Generator<LayoutChar> {
  for (const { blocks } of pages) for (const { lines } of blocks) for (const { chars } of lines) yield* chars
}

/**
 * Throws a `Refusal` for a document that does not say what its characters are, unless these can be compared by their
 * shapes: the `other` document of a pair uses the same fonts in the same way.
 */
export function refuseNameless(name: string, document: ReadDocument, other?: ReadDocument): void {
  const nameless = new Map<string, number>()
  let total = 0
  for (const { shape } of charsOf(document)) {
    total++
    if (shape !== undefined) nameless.set(shape, (nameless.get(shape) ?? 0) + 1)
  }
  if (nameless.size === 0) return
  if (other) for (const { shape } of charsOf(other)) if (shape !== undefined) nameless.delete(shape)
  const unknown = [...nameless.values()].reduce((sum, count) => sum + count, 0)
  if (unknown > MOST_NAMELESS * total) throw new Refusal(`“${name}”的文字没有字符编码，本地服务不能识别`)
}
