import { holdsCenter } from '@platform/pdf-engine/layout/boxes'
import { tokensOf } from '../../documents/Passage'
import { type ReadDocument, RUNNING_ZONES } from '../../documents/ReadDocument'
import { isPicture, type Token } from '../../documents/Token'
import { replaceTokens } from './replaceTokens'

/** The share of the words in a table that another document must have in tables, too. Some of them may have changed. */
const MOST = 0.5

/**
 * A print without the tables that pass for drawings, as they have room to write or to sign: a Word document tells its
 * tables. What is drawn in them stays, and so does a chart, whose labels stand in no table of that document.
 */
export function leaveOutTables(print: ReadDocument, word: ReadDocument): ReadDocument {
  const drawn = print.pages.flatMap(({ pictures }) => pictures.filter(({ drawing }) => drawing?.isTable))
  const inTables = new Set(tokensOf(word.body.filter(({ table }) => table)).map(({ text }) => text))
  if (drawn.length === 0 || inTables.size === 0) return print
  const boxes = new Set(drawn.map(({ box }) => box))
  const words = tokensOf(print.body).filter((token) => !isPicture(token))

  function isTable({ chars: [place] }: Token): boolean {
    if (!place || !boxes.has(place.box)) return false
    const inside = words.filter(({ chars: [first] }) => first?.page === place.page && holdsCenter(place.box, first.box))
    return inside.filter(({ text }) => inTables.has(text)).length >= MOST * inside.length
  }
  const leaveOut = (tokens: Token[]) => tokens.filter((token) => !isTable(token))
  const zones = ['body', ...RUNNING_ZONES] as const
  return { ...print, ...Object.fromEntries(zones.map((zone) => [zone, replaceTokens(print[zone], leaveOut)])) }
}
