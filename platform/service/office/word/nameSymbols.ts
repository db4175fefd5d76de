import { type Cell, tokensOf } from '../../documents/Passage'
import { type ReadDocument, RUNNING_ZONES } from '../../documents/ReadDocument'
import { symbolsOf } from '../../documents/symbolText'

const passagesOf = (document: ReadDocument) => [...document.body, ...RUNNING_ZONES.flatMap((zone) => document[zone])]

/**
 * A print holds the signs of a symbol font as private codes, without the font: a tick of one is a Greek letter of another.
 * Gives them the characters that they have in the Word document, or each would differ from its own print.
 */
export function nameSymbols(print: ReadDocument, word: ReadDocument): void {
  const inWord = new Set(tokensOf(passagesOf(word)).map(({ text }) => text))
  for (const { tokens } of passagesOf(print).flatMap((passage): Cell[] => passage.cells ?? [passage])) {
    for (const [index, token] of tokens.entries()) {
      if (!/^[\uf020-\uf0ff]$/.test(token.text)) continue
      const signs = symbolsOf(token.text.charCodeAt(0))
      const bullet = index === 0 ? '•' : token.text
      token.text = signs.find((sign) => inWord.has(sign)) ?? signs[0] ?? bullet
    }
  }
}
