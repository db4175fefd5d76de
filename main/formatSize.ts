/**
 * Writes byte counts and speeds as text in steps of 1024, with MB as the largest unit.
 */
const KB = 1024
export const MB = 1024 * KB

export function formatSize(bytes: number): string {
  if (bytes >= MB) return `${(bytes / MB).toFixed(2)} MB`
  if (bytes >= KB) return `${(bytes / KB).toFixed(2)} KB`
  return `${bytes} B`
}

/**
 * A speed may be a fraction, so below 1 KB it gets decimals too: 0.5 reads "0.50 B/s".
 */
export function formatSpeed(bytesPerSecond: number): string {
  return bytesPerSecond >= KB ? `${formatSize(bytesPerSecond)}/s` : `${bytesPerSecond.toFixed(2)} B/s`
}
