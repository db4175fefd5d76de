export const SERVICE_TYPE = { AI: 'ai', MANUAL: 'manual' } as const

/** The staff sits in Shanghai, which has no summer time. */
const STAFF_OFFSET_MS = 8 * 3600_000

/** Monday to Friday, from 9:30 until before 18:30, by the staff's clock. */
export function isDuringTime(now = new Date()): boolean {
  const clock = new Date(now.getTime() + STAFF_OFFSET_MS)
  const hour = clock.getUTCHours() + clock.getUTCMinutes() / 60
  return clock.getUTCDay() >= 1 && clock.getUTCDay() <= 5 && hour >= 9.5 && hour < 18.5
}

/** "合同比对" of "一、合同比对". A category without an ordinal is its own name. */
export const categoryName = (category: string) => category.split('、')[1] ?? category
