/** As typed: a file's name that comes from macOS has its accents, and the marks of Japanese kana, apart. */
const fold = (text: string) => text.normalize().toLowerCase()

/** How every list searches: whether one of the texts contains the needle, in whichever letter case, without its outer blanks. */
export function holds(needle: string, ...texts: (string | undefined)[]) {
  const wanted = fold(needle.trim())
  return texts.some((text) => text !== undefined && fold(text).includes(wanted))
}
