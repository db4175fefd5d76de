import { t } from '@/base/i18n'
import { askToConfirm } from '@/base/notices/askToConfirm'
import { notification } from '@/base/notices/notification'
import { checkBoxOverlap } from '@/base/values/boxes'
import { writeToClipboard } from '@/base/writeToClipboard'
import { fetchOCRCharsByPage, type OcrChar } from '@/session/api/compareResults'
import { platformPerimeter } from '@/session/perimeters'
import type { CompareId, Rect } from '@/session/protocol/DiffRecord'
import type { Place } from '@/store/formatDiff'
import { ocrText } from './ocrText'

export interface FileBlock {
  fileId: number
  block: Place
}

/** The characters that the server recognised in a block. A page is asked for once. */
export function useOcrChars(compareId: () => CompareId) {
  const fileChars = new Map<string, Promise<OcrChar[]>>()

  async function getBlockOCRChars({ fileId, block: { page, outline } }: FileBlock): Promise<OcrChar[]> {
    const key = `${fileId}/${page}`
    const pageChars =
      fileChars.get(key) ?? fetchOCRCharsByPage({ compareId: compareId(), fileId, page }).then(({ data }) => data.chars)
    fileChars.set(key, pageChars)
    try {
      return (await pageChars).filter(({ box }) => checkBoxOverlap(box, outline))
    } catch (error) {
      fileChars.delete(key)
      throw error
    }
  }

  async function copyOCRChars({ boxes, ...source }: FileBlock & { boxes: readonly Rect[] }): Promise<void> {
    const text = ocrText(await getBlockOCRChars(source), boxes, platformPerimeter.isZoltra())
    // By the time the characters arrive the click may be too old to allow a write; the dialog brings a new one.
    while (!(await writeToClipboard(text))) {
      if (!(await askToConfirm(t('复制失败，请再次点击复制按钮'), t('提示'), t('复制')))) return
    }
    notification.success(t('复制成功'))
  }

  return { getBlockOCRChars, copyOCRChars }
}
