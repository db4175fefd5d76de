export { groupParagraphLines, type ParagraphLines } from './groupParagraphLines'
export type { StyleInfo } from './readStyleInfo'
export { ShowStyleInfo, type ShowStyleInfoOptions } from './ShowStyleInfo'
