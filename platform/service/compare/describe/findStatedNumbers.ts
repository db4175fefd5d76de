import { groupBy, isEqual } from 'lodash-es'
import type { Passage } from '../../documents/Passage'
import { readChineseNumber } from '../../documents/readChineseNumber'
import { textOf } from '../../documents/Token'

/** Numbers that may be an amount, a date or a reference. "（一）", "a)" and "•" before a passage never are. */
const NUMBER = /\d+(?:[.．]\d+)*|(?<=^(?:第|附件) ?)[〇零一二三四五六七八九十百]+|^[一二三四五六七八九十]+(?=、)/

/** A number such as 2.1, part by part, and what stands around it. */
interface Numbering {
  passage: Passage
  parts: number[]
  form: string
}

function readNumbering(passage: Passage): Numbering[] {
  const sign = textOf(passage.tokens.slice(0, passage.numbering))
  const number = NUMBER.exec(sign)?.[0]
  const isNote = passage.tokens[0]?.styles?.includes('raised')
  if (!number || isNote) return []
  const parts = /\d/.test(number) ? number.split(/[.．]/).map(Number) : [readChineseNumber(number)]
  // one table may go on where another ends
  const form = passage.table ? 'row' : sign.replace(number, '').replace(/[.．、\s]/g, '')
  return [{ passage, parts, form }]
}

const increase = (parts: number[]) => [...parts.slice(0, -1), parts[parts.length - 1] + 1]

/** The clauses of a chapter count from 1, the instalments of a year may be due on 1.3., 1.4. and 1.5. */
const firstOf = (parts: number[]) => [...parts.slice(0, -1), 1]

/** Whether a number comes next: 3 after 2 and after 2.1, 2.2 after 2.1, 2.1 after 2. */
const follows = (parts: number[], before: number[]) =>
  isEqual(parts, [...before, 1]) || isEqual(parts, increase(before.slice(0, parts.length)))

/**
 * The passages whose number may be one of these, but does not go on from those beside it: it states something
 * ("10.50 USD", "5. Mai", "第五条约定的违约金") and is not there to number the passage.
 */
export function findStatedNumbers(passages: readonly Passage[]): Passage[] {
  const series = groupBy(passages.filter(({ numbering }) => numbering > 0).flatMap(readNumbering), 'form')
  return Object.values(series).flatMap((own) =>
    own
      .filter(({ parts }, index) => {
        const [before, next] = [own[index - 1]?.parts, own[index + 1]?.parts]
        if (parts.length > 1 && !own.some((other) => isEqual(other.parts, firstOf(parts)))) return true
        if (parts.every((part) => part === 1) || (before && follows(parts, before))) return false
        return !next || !isEqual(next, increase(parts)) || isEqual(before, parts)
      })
      .map(({ passage }) => passage),
  )
}
