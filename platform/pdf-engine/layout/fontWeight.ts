export const BOLD_WEIGHT = 700
const [REGULAR_WEIGHT, MAX_WEIGHT] = [400, 900]

/** PDFium works a weight out from the stem width, which many documents leave out or get wrong. */
export function weightOf(fontName: string, reported: number): number {
  const weight = reported > 0 && reported <= MAX_WEIGHT ? reported : REGULAR_WEIGHT
  return /bold|black|heavy/i.test(fontName) ? Math.max(weight, BOLD_WEIGHT) : weight
}
