export function nowInSeconds(): number {
  return Math.round(Date.now() / 1000)
}
