import type { AnnotationDictionary, EngineNumbers } from './AnnotationDictionary'

/**
 * Moves an annotation sideways. A record's x counts from the left edge of the visible page, a
 * dictionary's from the origin of PDF space; on a cropped page the two differ by the view box's x0.
 */
export function shiftDictionary(dictionary: AnnotationDictionary, dx: number): AnnotationDictionary {
  if (dx === 0) return dictionary
  const shift = (points: EngineNumbers): EngineNumbers => ({
    ...points,
    data: points.data?.map((value, index) => (index % 2 === 0 ? { ...value, data: (value.data ?? 0) + dx } : value)),
  })
  const shifted = { ...dictionary }
  for (const key of ['Rect', 'QuadPoints', 'L', 'Vertices'] as const) {
    const points = dictionary[key]
    if (points) shifted[key] = shift(points)
  }
  if (dictionary.InkList) shifted.InkList = { ...dictionary.InkList, data: dictionary.InkList.data?.map(shift) }
  return shifted
}
