import { isEqual, mapValues, omitBy } from 'lodash-es'
import type { LocationQuery, Router } from 'vue-router'
import type { CompareListQuery } from '@/session/protocol/CompareRecord'

/** A list's page, size and search fields. Other lists, and the address, bring keys of their own. */
export interface SearchParams extends CompareListQuery {
  /** The fuzzy search's range, in milliseconds. */
  searchDate?: number[]
  [key: string]: unknown
}

const withoutEmptyTexts = (record: Record<string, unknown>) => omitBy(record, (value) => value === '')

function readJson(text: unknown): unknown {
  try {
    return JSON.parse(String(text))
  } catch {
    return text
  }
}

/** The search that an address holds. Page, size and ranges become numbers; all else stays text. */
export function formateQueryParams(query: LocationQuery): Record<string, unknown> {
  return withoutEmptyTexts(
    mapValues(query, (value, key) => {
      if (Array.isArray(value) && value.length === 2) {
        return value.map((item) => (item && Number.isFinite(Number(item)) ? Number(item) : item))
      }
      return key === 'page' || key === 'size' ? readJson(value) : value
    }),
  )
}

/** Makes the search the whole query of the current address, so that a reload or a link restores it. */
export async function updateSearchParams(searchParams: SearchParams, router: Router): Promise<void> {
  if (isEqual(withoutEmptyTexts(searchParams), formateQueryParams(router.currentRoute.value.query))) return
  const toText = (value: unknown) => (value == null ? value : String(value))
  await router.replace({
    query: mapValues(searchParams, (value) => (Array.isArray(value) ? value.map(toText) : toText(value))),
  })
}

/** Whether anything narrows the list. */
export function hasActiveSearchParams({ page, size, ...fields }: SearchParams): boolean {
  return Object.values(fields).some((value) =>
    Array.isArray(value) ? value.length > 0 : value != null && value !== '',
  )
}
