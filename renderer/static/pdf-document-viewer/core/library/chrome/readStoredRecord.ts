/** The record kept under a key of the page's local storage; empty when storage is barred or holds something else. */
export function readStoredRecord(key: string): Record<string, unknown> {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(key) ?? '{}')
    return typeof stored === 'object' ? { ...stored } : {}
  } catch {
    return {}
  }
}
