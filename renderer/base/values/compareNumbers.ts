/** Ascending order that, unlike a subtraction, lets two infinities tie. */
export function compareNumbers(a: number, b: number): number {
  return a === b ? 0 : a - b
}
