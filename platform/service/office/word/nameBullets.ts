import type { Cell } from '../../documents/Passage'
import type { ReadDocument } from '../../documents/ReadDocument'
import { knownSymbol } from './symbolText'

/**
 * A printed list's bullets are the private codes of a symbol font. Gives them the characters that they have in a Word
 * document, or every item would differ from its own print.
 */
export function nameBullets({ body }: ReadDocument): void {
  for (const { tokens } of body.flatMap((passage): Cell[] => passage.cells ?? [passage])) {
    const [first] = tokens
    if (!first || !/^[\uf020-\uf0ff]$/.test(first.text)) continue
    const code = first.text.charCodeAt(0)
    first.text = knownSymbol('wingdings', code) ?? knownSymbol('symbol', code) ?? '•'
  }
}
