/** Boxes of the current difference, and of the others. */
export const BoxHighlightColorDefault = 'rgba(255, 0, 0, 0.2)'
export const BoxHighlightColorNotActive = 'rgb(64, 157, 255, 0.5)'

/** Blocks that enclose a difference, and blocks marked equal. */
export const BlockHighlightColorDefault = 'rgba(230, 73, 45, 0.1)'
export const BlockHighlightColorEqual = 'rgba(63, 111, 178, 0.2)'

/** Connector lines, by kind of difference. */
export const LineColors = {
  default: 'rgb(243,164,150)',
  equal: 'rgb(63,111,181)',
  ignore: 'rgb(204, 204, 204)',
  formatCheck: 'rgb(101,118,219)',
  faultyWord: 'rgb(246,171,47)',
} as const

/** Icons and lines of a one-to-many result, by the sub-file's number. */
export const OtmIconColor: Readonly<Record<number, string>> = {
  1: 'rgba(173, 33, 36, 1)',
  2: 'rgba(255, 124, 35, 1)',
  3: 'rgba(86, 35, 255, 1)',
}
export const OtmLineColor: Readonly<Record<number, string>> = {
  1: 'rgb(173, 33, 36)',
  2: 'rgb(255, 124, 35)',
  3: 'rgb(86, 35, 255)',
}
