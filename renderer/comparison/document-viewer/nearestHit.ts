/** The index of the hit whose page is nearest to this one; of several the first, and 0 without any. */
export function nearestHit(hits: readonly { page: number }[], page: number): number {
  const distance = (index: number) => Math.abs(hits[index].page - page)
  return hits.reduce((best, _, index) => (distance(index) < distance(best) ? index : best), 0)
}
