/** The median, the 95 % and the worst of some times in milliseconds. */
export function describeTimes(times: readonly number[]) {
  const sorted = times.toSorted((a, b) => a - b)
  const [median, high, worst] = [0.5, 0.95, 1].map((share) => sorted[Math.ceil(share * sorted.length) - 1])
  return { median, text: `median ${median.toFixed(0)} ms, 95 % ${high.toFixed(0)} ms, worst ${worst.toFixed(0)} ms` }
}
