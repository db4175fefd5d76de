// Angles are in degrees, of either sign and any magnitude.

export interface Size {
  width: number
  height: number
}

/** An angle's cosine and sine without their signs, and exact at quarter turns. */
function getCosAndSin(angle: number): [cos: number, sin: number] {
  if (angle % 90 === 0) return angle % 180 === 0 ? [1, 0] : [0, 1]
  const radians = (angle * Math.PI) / 180
  return [Math.abs(Math.cos(radians)), Math.abs(Math.sin(radians))]
}

/** The size of the box around a turned box. */
export function rotatedBoundingSize(width: number, height: number, angle: number): Size {
  const [cos, sin] = getCosAndSin(angle)
  return { width: width * cos + height * sin, height: height * cos + width * sin }
}

/** The inverse of `rotatedBoundingSize`. There is none at odd multiples of 45, where every box gives a square. */
export function unrotatedSize(width: number, height: number, angle: number): Size {
  const [cos, sin] = getCosAndSin(angle)
  const divisor = cos ** 2 - sin ** 2
  return { width: (width * cos - height * sin) / divisor, height: (height * cos - width * sin) / divisor }
}

/** How far a turned box has to move to lie in the middle of the box around it. */
export function getRotationOffsets(width: number, height: number, angle: number) {
  const bounds = rotatedBoundingSize(width, height, angle)
  return { offsetX: (bounds.width - width) / 2, offsetY: (bounds.height - height) / 2 }
}
