const UNITS = ['B', 'KB', 'MB', 'GB', 'TB']

/** A byte count as people read it, with at most two decimals: 1536 is "1.5 KB". */
export function formatFileSize(bytes: number): string {
  let [size, unit] = [bytes, 0]
  while (Number(size.toFixed(2)) >= 1024 && unit < UNITS.length - 1) {
    size /= 1024
    unit += 1
  }
  return `${Number(size.toFixed(2))} ${UNITS[unit]}`
}
