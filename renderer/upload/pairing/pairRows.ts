import { difference, partition, uniq } from 'lodash-es'
import { t } from '@/base/i18n'
import { PARSE_TYPES } from '@/session/api/codes'
import { isExcel, isWord } from '@/session/api/officeFileNames'
import type { MatchList } from './FolderSide'

/** A name is the empty text while that side is not chosen. The mode is one of `PARSE_TYPES`. */
export type PairRow = [left: string, right: string, parseMode?: string]
export type Side = 0 | 1
export const SIDES = [0, 1] as const

/** The documents' names: left, then right. */
type Names = readonly (readonly string[])[]

export const isComplete = ([left, right]: PairRow) => Boolean(left && right)

const namesOn = (rows: readonly PairRow[], side: Side) => rows.map((row) => row[side]).filter(Boolean)

/** The proposed pairs, then a row for each document that is left over on the side that has more of them. */
export function initialRows(
  { matches }: MatchList,
  names: Names,
  isAvailable: (name: string, side: Side) => boolean,
): PairRow[] {
  const rows: PairRow[] = matches.length > 0 ? matches.map(([left, right]) => [left, right]) : [['', '']]
  const [left, right] = SIDES.map((side) => difference(names[side], namesOn(rows, side)))
  const leftOver =
    left.length >= right.length
      ? left.filter((name) => isAvailable(name, 0)).map((name): PairRow => [name, ''])
      : right.filter((name) => isAvailable(name, 1)).map((name): PairRow => ['', name])
  return [...rows, ...leftOver]
}

/** One side's names as its drop-downs list them: the likeliest choices first, the server's own proposals last. */
export function namesToOffer(rows: readonly PairRow[], { matches }: MatchList, names: Names, side: Side) {
  const taken = uniq(namesOn(rows, side))
  const proposals = new Set(namesOn(matches, side))
  const [proposed, others] = partition(taken, (name) => proposals.has(name))
  return { free: difference(names[side], taken), taken: [...others, ...proposed] }
}

export function allowsParseMode([left, right]: PairRow, mode: string): boolean {
  const areWorkbooks = isExcel(left) && isExcel(right)
  return mode === PARSE_TYPES.aspose ? areWorkbooks || (isWord(left) && isWord(right)) : !areWorkbooks
}

export function withDefaultParseMode(row: PairRow): PairRow {
  return [row[0], row[1], allowsParseMode(row, PARSE_TYPES.aspose) ? PARSE_TYPES.aspose : PARSE_TYPES.skelmar]
}

/** How many rows are pairs to compare and how many are not yet. `type` is the word for where the documents lie. */
export function describeRows(rows: readonly PairRow[], pairs: readonly PairRow[], type: string): string {
  if (pairs.length === 0) return ''
  const [left, right] = SIDES.map((side) => namesOn(rows, side).length - pairs.length)
  return [
    t('系统默认匹配{num}对比对任务', { num: pairs.length }),
    left ? t('，左侧{type}有{num}个文档待匹配', { type, num: left }) : '',
    right ? t('，右侧{type}有{num}个文档待匹配', { type, num: right }) : '',
  ].join('')
}

/** The question before the start, which says how many documents would not be compared. */
export function startQuestion(pairs: readonly PairRow[], names: Names): string {
  const [leftCount, rightCount] = SIDES.map((side) => difference(names[side], namesOn(pairs, side)).length)
  const isSettled = names[0].length === names[1].length && leftCount + rightCount === 0
  const state = isSettled
    ? t('已确认完毕，')
    : t('左侧有{leftCount}个文档未参与比对，右侧有{rightCount}个文档未参与比对，', { leftCount, rightCount })
  return state + t('是否继续？')
}
