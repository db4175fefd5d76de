import { setImmediate } from 'node:timers/promises'
import { escapeRegExp, sortedLastIndexBy } from 'lodash-es'
import type { SearchConditions, SearchHit } from '@/session/api/compareResults'
import { ApiError } from '../base/ApiError'
import { SOFT_HYPHEN } from '../documents/Token'
import { boxAt, type DocumentText, PICTURE, type Stretch } from './DocumentText'
import { readingRank } from './pageBlocks'

/** Signs that are written without gaps between words, so a line may end anywhere and a blank means nothing. */
const GAPLESS = /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\u3000-\u303f\uff00-\uffef]/u

/** More than the longest honest documents have of any character. Many searches with millions would use up the memory. */
const MAX_HITS = 50_000

/** After so many places the calls of others get their turn: to tell where a word ends takes its time. */
const CHECKED_AT_ONCE = 1000

/** How many characters on each side of a hit help to tell where its words end. */
const CONTEXT = 12

const words = new Intl.Segmenter('zh', { granularity: 'word' })

/**
 * The pattern that finds a word as it is read: however its lines are broken, whatever signs it holds, and with icons in
 * its gaps. A picture in the word is a gap too. If it could also be a character, a page of photographs would be tried
 * in endlessly many ways, and everybody's calls would wait for it.
 */
function patternOf(word: string): string {
  const chars = Array.from(word.replaceAll(PICTURE, ' ').matchAll(/(\s*)(\S)/gu), ([, gap, char]) => ({ gap, char }))
  const pieces = chars.map(({ gap, char }, index) => {
    const own = char === '-' ? `[-${SOFT_HYPHEN}]` : escapeRegExp(char)
    if (index === 0) return own
    if (GAPLESS.test(char) || GAPLESS.test(chars[index - 1].char)) return `[${gap ? '\\s' : ' \\n'}${PICTURE}]*${own}`
    return `${gap ? `[\\s${PICTURE}]+` : `${SOFT_HYPHEN}?`}${own}`
  })
  return pieces.join('')
}

function isWholeWord(text: string, { from, to }: Stretch): boolean {
  const start = Math.max(0, from - CONTEXT)
  const segments = words.segment(`${text.slice(start, to + CONTEXT)} `)
  return [from - start, to - start].every((edge) => segments.containing(edge)?.index === edge)
}

/** All hits in reading order. One that goes on over the end of its page is given with what stands on that page. */
export async function searchText(document: DocumentText, conditions: SearchConditions): Promise<SearchHit[]> {
  const { text, blocks } = document
  const pattern = patternOf(conditions.word)
  if (!pattern) return []
  const blockAt = (unit: number) => blocks[sortedLastIndexBy<{ from: number }>(blocks, { from: unit }, 'from') - 1]

  let current = 0
  const found = Array.from(
    text.matchAll(new RegExp(pattern, conditions.case_sensitive ? 'gu' : 'giu')),
    ({ 0: { length }, index: from }) => {
      while (blocks[current + 1]?.from <= from) current++
      return { from, to: from + length, block: blocks[current] }
    },
  )
  found.sort((a, b) => a.block.page - b.block.page || readingRank(a.block) - readingRank(b.block))

  const hits: SearchHit[] = []
  for (const [index, { from, to, block }] of found.entries()) {
    if (index % CHECKED_AT_ONCE === CHECKED_AT_ONCE - 1) await setImmediate()
    if (conditions.whole_word && !isWholeWord(text, { from, to })) continue
    if (hits.length === MAX_HITS) throw new ApiError(409, `匹配超过 ${MAX_HITS} 项，请输入更长的关键词`)
    const { page } = block
    const units = Array.from(text.slice(from, to).matchAll(/./gu), ({ index }) => from + index)
    const chars = units.filter((unit) => blockAt(unit).page === page).map((unit) => ({ box: boxAt(document, unit) }))
    hits.push({ page, chars })
  }
  return hits
}
