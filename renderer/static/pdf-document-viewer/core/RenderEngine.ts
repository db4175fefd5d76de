/** Values of the option `renderEngine`. Anything but `PDFJS` runs the engine. */
export const RenderEngine = {
  PDFIUM: 'pdfium',
  /** The PDF library draws alone, without an engine worker. */
  PDFJS: 'pdfjs',
} as const
