/** The session-storage entry in which the lists remember their page sizes, by a key per list. */
export const PAGINATION_CACHE_KEY = 'tavrelle_pagination'

export function setPaginationInfo(key: string, pager: { size: number }): void {
  sessionStorage.setItem(PAGINATION_CACHE_KEY, JSON.stringify({ ...readPageSizes(), [key]: pager.size }))
}

/** Gives the pager the size remembered under the key, when there is one. */
export function initPaginationInfo(key: string, pager: { size: number }): void {
  const size = readPageSizes()[key]
  if (typeof size === 'number') pager.size = size
}

function readPageSizes(): Record<string, unknown> {
  try {
    return JSON.parse(sessionStorage.getItem(PAGINATION_CACHE_KEY) ?? '{}') ?? {}
  } catch {
    // A damaged entry costs the remembered sizes, not the list.
    return {}
  }
}
