/** A font of the user's machine. */
export interface SystemFontEntry {
  path: string
  name: string
  /** In bytes. */
  size: number
  useBrowserApi?: boolean
  dataBuffer?: Uint8Array
}

/** One line of the list that the engine reads. Of its eight fields the others are the same for every font. */
export function formatFontLine({ path, name, size }: SystemFontEntry): string {
  return `${path}:${name}:80:0:${size}:0:0:0\n`
}

/** The leading "@" tells these fonts from those of the font server. */
export function formatFontList(entries: readonly SystemFontEntry[]): string {
  return entries.map((entry) => (entry.useBrowserApi ? '@useBrowserApi' : '@') + formatFontLine(entry)).join('')
}
