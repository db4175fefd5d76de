import { expandBox } from '@/base/values/boxes'
import type { Rect } from '@/session/protocol/DiffRecord'
import { boxOnImage, type ImageBox } from '../blocks/boxOnImage'

/** In points: how much of the page around a block its image shows. */
export const OUTLINE_WIDTH = 2

/** Where the boxes lie on the image of a block that is shown `width` CSS pixels wide. Those beyond it are left out. */
export function getBoxesData(boxes: readonly Readonly<Rect>[], outline: Readonly<Rect>, width: number): ImageBox[] {
  const shown = expandBox(outline, OUTLINE_WIDTH)
  return boxes
    .filter(([x0, y0, x1, y1]) => x0 <= shown[2] && y0 <= shown[3] && x1 >= shown[0] && y1 >= shown[1])
    .map((box) => boxOnImage(box, shown, width))
}
