/** The scale at which something has so many pixels. A claimed size may be a million times as long as it is wide. */
export const scaleToFit = (width: number, height: number, pixels: number) =>
  Math.min(Math.sqrt(pixels / (width * height)), pixels / Math.max(width, height))
