export const CHANGED_TEXT_SEPARATOR = ' ... '

/** Bounds the time of one pairing. It also keeps every common subsequence short enough for 16-bit counters. */
export const MAX_DIFF_MATRIX_CELLS = 200_000

export interface DiffOperation {
  type: 'equal' | 'insert' | 'delete'
  value: string
}

export interface TextPair {
  leftText: string
  rightText: string
}

/** Code points, so that a character outside the basic plane is never cut in two. */
export function splitTextChars(text?: string | null): string[] {
  return Array.from(text ?? '')
}

export function normalizeDiffText(value: unknown): string {
  return String(value ?? '')
}

export function mergeDiffOperations(operations: readonly DiffOperation[]): DiffOperation[] {
  const merged: DiffOperation[] = []
  for (const { type, value } of operations) {
    const last = merged.at(-1)
    if (last?.type === type) last.value += value
    else merged.push({ type, value })
  }
  return merged
}

/** The edit script from left to right that keeps a longest common subsequence of the pieces that `split` gives. */
export function buildLcsOperations(leftText = '', rightText = '', split = splitTextChars): DiffOperation[] {
  const left = split(leftText)
  const right = split(rightText)
  const width = right.length + 1
  const table = new Uint16Array((left.length + 1) * width)
  const common = (i: number, j: number) => table[i * width + j]

  for (let i = 1; i <= left.length; i++) {
    for (let j = 1; j <= right.length; j++) {
      table[i * width + j] =
        left[i - 1] === right[j - 1] ? common(i - 1, j - 1) + 1 : Math.max(common(i - 1, j), common(i, j - 1))
    }
  }

  const backwards: DiffOperation[] = []
  let i = left.length
  let j = right.length
  while (i > 0 || j > 0) {
    if (i > 0 && j > 0 && left[i - 1] === right[j - 1]) {
      backwards.push({ type: 'equal', value: left[--i] })
      j--
    } else if (j > 0 && (i === 0 || common(i, j - 1) >= common(i - 1, j))) {
      backwards.push({ type: 'insert', value: right[--j] })
    } else {
      backwards.push({ type: 'delete', value: left[--i] })
    }
  }
  return mergeDiffOperations(backwards.reverse())
}

/** What each side has of its own, with a separator wherever common text lay between. */
export function collectChangedTextPair(operations: readonly DiffOperation[]): TextPair {
  const chunksOf = (own: DiffOperation['type']) =>
    mergeDiffOperations(operations.filter(({ type }) => type === own || type === 'equal'))
      .filter(({ type, value }) => type === own && value !== '')
      .map(({ value }) => value)
      .join(CHANGED_TEXT_SEPARATOR)
  return { leftText: chunksOf('delete'), rightText: chunksOf('insert') }
}

/** The changed parts of two versions of a paragraph. None of the pieces that `split` gives is cut. */
export function extractChangedTextPair(leftText = '', rightText = '', split = splitTextChars): TextPair {
  const left = split(leftText)
  const right = split(rightText)
  const shorter = Math.min(left.length, right.length)

  let prefix = 0
  while (prefix < shorter && left[prefix] === right[prefix]) prefix++
  let suffix = 0
  while (prefix + suffix < shorter && left.at(-1 - suffix) === right.at(-1 - suffix)) suffix++

  const leftMiddle = left.slice(prefix, left.length - suffix)
  const rightMiddle = right.slice(prefix, right.length - suffix)
  const middles = { leftText: leftMiddle.join(''), rightText: rightMiddle.join('') }
  const cells = (leftMiddle.length + 1) * (rightMiddle.length + 1)
  if (!middles.leftText || !middles.rightText || cells > MAX_DIFF_MATRIX_CELLS) return middles
  return collectChangedTextPair(buildLcsOperations(middles.leftText, middles.rightText, split))
}
