export { TextDiff, type TextDiffOptions } from './TextDiff'
