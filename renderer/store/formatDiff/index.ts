export * from './convertArrayToTree'
export type * from './DiffItem'
export * from './deepFreeze'
export * from './formatAnalysisData'
export { formatBox } from './formatBox'
export { formatDiffData, formatHtmlDiffData, formatMixedDiffData } from './formatDiffData'
export * from './formatHightlightData'
export * from './formatMultiDiffData'
export {
  formatHtmlSideDiffData,
  formatPdfSideDiffData,
  normalizeRenderMode,
  type RenderMode,
  updateSubFileId,
} from './formatSide'
export { type DiffCounts, type DiffTypeGroup, type DiffTypeMember, getDiffTypes } from './getDiffTypes'
export type * from './MultiDiffItem'
export * from './reverse'
