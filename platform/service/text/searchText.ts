import { escapeRegExp, sortBy, sortedLastIndexBy } from 'lodash-es'
import type { SearchConditions, SearchHit } from '@/session/api/compareResults'
import { SOFT_HYPHEN } from '../documents/Token'
import { boxAt, type DocumentText, PICTURE, type Stretch } from './DocumentText'
import { readingRank } from './pageBlocks'

/** Written without gaps between words, so a line may end anywhere and a blank means nothing. */
const GAPLESS = /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\u3000-\u303f\uff00-\uffef]/u

/** How many characters on each side of a hit help to tell where its words end. */
const CONTEXT = 12

const words = new Intl.Segmenter('zh', { granularity: 'word' })

/** Finds the word as it is read: however its lines are broken, whatever signs it holds, and with icons in its gaps. */
function patternOf(word: string): string {
  const chars = Array.from(word.matchAll(/(\s*)(\S)/gu), ([, gap, char]) => ({ gap, char }))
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

/** The hits in reading order. One that goes on over the end of its page is given with what stands on that page. */
export function searchText(document: DocumentText, conditions: SearchConditions): SearchHit[] {
  const { text, blocks } = document
  const pattern = patternOf(conditions.word)
  if (!pattern) return []
  const blockAt = (unit: number) => blocks[sortedLastIndexBy<{ from: number }>(blocks, { from: unit }, 'from') - 1]

  const hits = Array.from(text.matchAll(new RegExp(pattern, conditions.case_sensitive ? 'gu' : 'giu')))
    .map(({ 0: found, index }) => ({ from: index, to: index + found.length, block: blockAt(index) }))
    .filter((hit) => !conditions.whole_word || isWholeWord(text, hit))

  return sortBy(hits, 'block.page', ({ block }) => readingRank(block)).map(({ from, to, block: { page } }) => {
    const units = Array.from(text.slice(from, to).matchAll(/./gu), ({ index }) => from + index)
    return {
      page,
      chars: units.filter((unit) => blockAt(unit).page === page).map((unit) => ({ box: boxAt(document, unit) })),
    }
  })
}
