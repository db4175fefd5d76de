const CSS_PIXELS_PER_POINT = 96 / 72

export function ptToPx(value: number): number {
  return value * CSS_PIXELS_PER_POINT
}

export function pxToPt(value: number): number {
  return value / CSS_PIXELS_PER_POINT
}
