import { t } from '@/base/i18n'
import { base64Encrypt } from '@/session/base64Encrypt'
import { isEdition } from '@/session/edition'
import { userPerimeter } from '@/session/perimeters'
import type { SearchParams } from '../searchQuery'
import { ALL, type SearchField, UPLOAD_TIME } from './searchOptions'

/** What the controls of the search bar hold. */
export interface SearchState {
  status: string
  type: string
  /** The selected search field. */
  field: string
  /** Its value, or the keyword of the fuzzy search. */
  text: string
  /** First and last instant in milliseconds, or empty. */
  range: number[]
}

export interface SearchBar {
  searchTypeOptions: readonly SearchField[]
  fuzzySearch?: boolean
  showFilterComparisionWay?: boolean
}

/** The controls as they must stand to show a search. */
export function readSearchState(params: SearchParams, { searchTypeOptions, fuzzySearch }: SearchBar): SearchState {
  const names = searchTypeOptions.map(({ value }) => value)
  const field = names.findLast((name) => name in params) ?? names.at(0) ?? 'search'
  const state = { status: params.status || ALL, type: params.type || ALL, field, text: '', range: [] }

  if (fuzzySearch) return { ...state, text: params.search ?? '', range: params.searchDate ?? [] }
  if (!params.start && !params.end) return { ...state, text: String(params[field] ?? '') }
  return { ...state, field: UPLOAD_TIME, range: [Number(params.start) * 1000, Number(params.end) * 1000] }
}

export function toSearchParams(state: SearchState, bar: SearchBar): SearchParams {
  const { status, type } = state
  return {
    ...(status !== ALL && { status }),
    ...(type !== ALL && bar.showFilterComparisionWay && { type }),
    ...(bar.fuzzySearch ? fuzzyParams(state) : fieldParams(state)),
  }
}

function fuzzyParams({ text, range }: SearchState): SearchParams {
  return { ...(range.length > 0 && { searchDate: [...range] }), ...(text && { search: text }) }
}

function fieldParams({ field, text, range }: SearchState): SearchParams {
  if (field === UPLOAD_TIME) return range.length > 0 ? { start: range[0] / 1000, end: range[1] / 1000 } : {}
  if (!text) return {}
  if (!isEdition('KELPRA')) return { [field]: text }
  // Comparisons are numbered per user there, and shown as "user-number".
  const hyphen = field === 'cmp_id' ? text.lastIndexOf('-') : -1
  const owner = hyphen < 0 ? (userPerimeter.currentUser().name ?? '') : text.slice(0, hyphen)
  return { origin_id: base64Encrypt(owner), [field]: text.slice(hyphen + 1) }
}

/** Why the search cannot be made, if it cannot. */
export function findRefusal({ field, text }: SearchState, bar: SearchBar): string | undefined {
  const isNumberField = bar.searchTypeOptions.some(({ value, type }) => value === field && type === 'number')
  if (!text || !isNumberField || bar.fuzzySearch || isEdition('KELPRA')) return undefined
  if (!/^\d+$/.test(text)) return t('ID查询请输入正整数')
  return Number(text) === 0 ? t('ID查询搜索值必须大于0') : undefined
}
