import { CHINESE_NUMBER } from './chineseNumber'

const part = (unit: string) => String.raw`(?:\p{Nd}{1,4}|${CHINESE_NUMBER}) ?${unit}`
const DAY = `${part('月')} ?${part('[日号]')}`

/** Matches a date of more than one part: 2026年3月25日, 3月25日, 二〇二六年三月, 2026-03-25. */
export const WRITTEN_DATE = String.raw`(?:${part('年')} ?(?:${DAY}|${part('月')})|${DAY}|(?<!\p{Nd})\p{Nd}{4}-\p{Nd}{1,2}-\p{Nd}{1,2}(?!\p{Nd}))`
