import { ALL_TYPES, EXTRA_DIFF_TYPE_LIST } from '@/store/differenceTypes'

/** "all", the header and footer types, and the ordinary types exclude each other: the kind ticked last stays. */
export function settleTypeChoice(ticked: readonly string[]): string[] {
  const last = ticked.at(-1)
  if (last === undefined || last === ALL_TYPES) return [ALL_TYPES]
  const isExtra = (type: string) => EXTRA_DIFF_TYPE_LIST.includes(type)
  return ticked.filter((type) => type !== ALL_TYPES && isExtra(type) === isExtra(last))
}
