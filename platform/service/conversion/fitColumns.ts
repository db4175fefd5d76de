import { clamp, max, sum } from 'lodash-es'
import { pieceLengths } from '../exports/countLines'

/** In twentieths of a point, for text in 10 points: the width of a figure, and a cell's margins. */
const FIGURE = 104
const MARGINS = 240
/** In figures: two Chinese characters, so that the title of a narrow column stands in one line. */
const SHORTEST = 4.3
/** In figures. Longer texts ask for no more room, nor do words. */
const LONGEST = 24

/** How wide a table's columns are: no amount is broken, if all have room, and the longer texts get what is left. */
export function fitColumns(rows: readonly string[][], tableWidth: number): number[] {
  const columnCount = rows.reduce((most, cells) => Math.max(most, cells.length), 1)
  const columns = Array.from({ length: columnCount }, (_, column) => {
    const texts = rows.map((cells) => pieceLengths(cells[column] ?? ''))
    const longest = (lengths: number[]) => clamp(max(lengths) ?? 0, SHORTEST, LONGEST)
    const [word, text] = [longest(texts.flat()), longest(texts.map(sum))]
    return { least: word * FIGURE + MARGINS, more: text - word + 1 }
  })
  const least = sum(columns.map((column) => column.least))
  const more = sum(columns.map((column) => column.more))
  const free = Math.max(0, tableWidth - least)
  const share = Math.min(1, tableWidth / least)
  return columns.map((column) => Math.floor(column.least * share + (free * column.more) / more))
}
