import { boxOnImage, type ImageBox } from '@/comparison/blocks/boxOnImage'
import type { PageRectMap, Rect } from '@/session/protocol/DiffRecord'

/** One side's boxes of a difference on the image of its block. */
export function partDiffBoxes(boxMap: PageRectMap | null | undefined, outline: Rect, imageWidth: number): ImageBox[] {
  // Beside the pages a map may hold the difference's text.
  const boxes = Object.values(boxMap ?? {}).flatMap((rects) => (Array.isArray(rects) ? rects : []))
  return boxes.map((box) => boxOnImage(box, outline, imageWidth))
}
