/*
 * Puts a document's file size and page size into localized words.
 */
import type { L10n } from './L10n'

const MILLIMETRES_PER_POINT = 25.4 / 72

/** Short and long side in millimetres. */
const PAPER_SIZES = { A3: [297, 420], A4: [210, 297], A5: [148, 210], Letter: [216, 279], Legal: [216, 356] }

export function describeFileSize(bytes: number, l10n: L10n): string {
  const inMegabytes = bytes >= 1024 * 1024
  // Three significant digits: 1,500,000 bytes give 1.43. Number() turns "2.00" into 2 and
  // "1.02e+3" into 1020.
  const size = Number((bytes / (inMegabytes ? 1024 * 1024 : 1024)).toPrecision(3))
  const id = inMegabytes ? 'document_properties_mb' : 'document_properties_kb'
  return l10n.format(id, { size, bytes: bytes.toLocaleString('en-US') })
}

/** `size` is in points, as the page is shown. */
export function describePageSize(size: { width: number; height: number }, l10n: L10n): string {
  // A page of 595 by 842 points becomes 210 by 297 mm, which is A4. Comparing short and long sides
  // lets a turned page match too, within 1 mm.
  const width = Math.round(size.width * MILLIMETRES_PER_POINT)
  const height = Math.round(size.height * MILLIMETRES_PER_POINT)
  const paper = Object.entries(PAPER_SIZES).find(
    ([, [short, long]]) =>
      Math.abs(Math.min(width, height) - short) <= 1 && Math.abs(Math.max(width, height) - long) <= 1,
  )
  // A square page counts as portrait.
  const orientation = l10n.format(width <= height ? 'document_properties_portrait' : 'document_properties_landscape')
  const details = paper ? `${paper[0]}, ${orientation}` : orientation
  return l10n.format('document_properties_page_size_value', { width, height, details })
}
