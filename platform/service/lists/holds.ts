/** How every list searches: whether one of the texts contains the needle, in whichever letter case. */
export function holds(needle: string, ...texts: (string | undefined)[]) {
  return texts.some((text) => text?.toLowerCase().includes(needle.toLowerCase()))
}
