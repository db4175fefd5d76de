/** How every list searches: whether one of the texts contains the needle, in whichever letter case, without its outer blanks. */
export function holds(needle: string, ...texts: (string | undefined)[]) {
  const wanted = needle.trim().toLowerCase()
  return texts.some((text) => text?.toLowerCase().includes(wanted))
}
