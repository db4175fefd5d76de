/** An "rgb(…)" or "rgba(…)" colour with another opacity. */
export function changeRgbaOpacity(color: string, opacity: number): string {
  const channels = color.match(/[\d.]+/g)?.slice(0, 3) ?? []
  return `rgba(${[...channels, Math.min(Math.max(opacity, 0), 1)].join(', ')})`
}
