export interface PasswordEntry {
  url: string
  password: string
}

/** A list that an embedding page may have left. It is read, never written. */
const STORED_LIST_KEY = 'pdfjs.password'

/** Passwords by document address. They last as long as the page and are never put into storage. */
const passwords = new Map<string, string>()

/** The list in local storage; empty when it is absent or unreadable. */
export function readPasswordCache(): PasswordEntry[] {
  try {
    const list: unknown = JSON.parse(localStorage.getItem(STORED_LIST_KEY) ?? '[]')
    return Array.isArray(list) ? list.filter((entry) => typeof entry?.password === 'string') : []
  } catch {
    return []
  }
}

export function getCachedPassword(url: string): string {
  return passwords.get(url) ?? readPasswordCache().find((entry) => entry.url === url)?.password ?? ''
}

export function cachePassword(entry: PasswordEntry): PasswordEntry {
  passwords.set(entry.url, entry.password)
  return entry
}
