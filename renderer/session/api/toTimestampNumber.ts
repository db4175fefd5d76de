/** A time stamp that the server sent as a number or as text; null when there is none or it is no number. */
export function toTimestampNumber(value: unknown): number | null {
  if (value == null || value === '') return null
  const time = Number(value)
  return Number.isFinite(time) ? time : null
}
