import { rememberAnswers } from '@/base/timing/rememberAnswers'
import { checkBoxOverlap } from '@/base/values/boxes'
import { fetchOCRCharsByPage, type OcrChar } from '@/session/api/compareResults'
import { platformPerimeter } from '@/session/perimeters'
import type { CompareId, Rect } from '@/session/protocol/DiffRecord'
import type { Place } from '@/store/formatDiff'
import { copyText } from '../copyText'
import { ocrText } from './ocrText'

export interface FileBlock {
  fileId: number
  block: Place
}

/** The characters that the server recognised in a block. A page is asked for once. */
export function useOcrChars(compareId: () => CompareId) {
  const getPageChars = rememberAnswers((id: CompareId, fileId: number, page: number) =>
    fetchOCRCharsByPage({ compareId: id, fileId, page }),
  )

  async function getBlockOCRChars({ fileId, block: { page, outline } }: FileBlock): Promise<OcrChar[]> {
    const { data } = await getPageChars(compareId(), fileId, page)
    return data.chars.filter(({ box }) => checkBoxOverlap(box, outline))
  }

  async function copyOCRChars({ boxes, ...source }: FileBlock & { boxes: readonly Rect[] }): Promise<void> {
    await copyText(ocrText(await getBlockOCRChars(source), boxes, platformPerimeter.isZoltra()))
  }

  return { getBlockOCRChars, copyOCRChars }
}
