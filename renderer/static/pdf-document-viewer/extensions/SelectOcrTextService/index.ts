export type { OcrChar, OcrPageChar, OcrTextBlock } from './pageChars'
export { SelectOcrTextService } from './SelectOcrTextService'
