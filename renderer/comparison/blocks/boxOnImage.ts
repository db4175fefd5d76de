import type { Rect } from '@/session/protocol/DiffRecord'

/** In CSS pixels from the top left of a block's image. */
export interface ImageBox {
  left: number
  top: number
  width: number
  height: number
}

/** Where a box of the page lies on an image of `outline` that is `imageWidth` wide. What sticks out above or at the left is cut. */
export function boxOnImage(box: Readonly<Rect>, outline: Readonly<Rect>, imageWidth: number): ImageBox {
  const scale = imageWidth / (outline[2] - outline[0])
  const [left, top, right, bottom] = box.map((edge, index) => Math.max(0, edge - outline[index % 2]) * scale)
  return { left, top, width: right - left, height: bottom - top }
}
