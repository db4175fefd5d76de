/**
 * A word with the blanks behind it, or a character that a line may end with, as Chinese ones. A Chinese font sets the
 * signs from the dashes and quotation marks on as wide as these.
 */
const PIECES = /[^\s\u2010-\u{10ffff}]+\s*|./gsu

const CAPITALS = /\p{Lu}/gu

/** In figures. Chinese characters are a little wider than two, and capitals than one. */
const lengthOf = (piece: string) =>
  piece >= '\u2010' ? 2.15 : piece.length + 0.3 * (piece.match(CAPITALS)?.length ?? 0)

/** How much room each piece of a text takes that no line break parts, in figures. */
export const pieceLengths = (text: string) => (text.match(PIECES) ?? []).map(lengthOf)

/** How many lines a text takes in a spreadsheet column that is as wide as `width` figures: rather one too many. */
export function countLines(text: string, width: number): number {
  let lines = 0
  for (const paragraph of text.split('\n')) {
    let used = 0
    lines++
    for (const length of pieceLengths(paragraph)) {
      if (used > 0 && used + length > width) {
        lines++
        used = 0
      }
      // a word that is longer than the column goes on below
      lines += Math.floor(length / width)
      used += length % width
    }
  }
  return lines
}
