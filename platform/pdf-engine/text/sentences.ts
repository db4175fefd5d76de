const TERMINATOR = /[。！？；!?]/
const CLOSER = /[”’"'」』）)》】\]]/

/**
 * The position after each sentence of a list of characters, among which the empty text (a line break) counts for
 * nothing. A sentence takes its closing quotes and the white space after them along.
 */
export function sentenceEnds(chars: readonly string[]): number[] {
  const skip = (from: number, pattern: RegExp) => {
    let index = from
    while (index < chars.length && (chars[index] === '' || pattern.test(chars[index]))) index++
    return index
  }
  const ends: number[] = []
  for (let index = 0; index < chars.length; index++) {
    const isFullStop = chars[index] === '.'
    if (!isFullStop && !TERMINATOR.test(chars[index])) continue
    const closed = skip(skip(index + 1, TERMINATOR), CLOSER)
    // The point in "3.5" or "example.com" ends nothing.
    if (isFullStop && chars[closed]?.trim()) continue
    const end = skip(closed, /\s/)
    ends.push(end)
    index = end - 1
  }
  if (chars.length > (ends.at(-1) ?? 0)) ends.push(chars.length)
  return ends
}

export function countSentences(text: string): number {
  return sentenceEnds([...text.trim()]).length
}
