import { AnnotationType } from '@viewer/core/viewerUtils'
import { ElLoading } from 'element-plus'
import { t } from '@/base/i18n'
import type { AnnotationOperationEntry, AnnotationTypeEntry } from '../document-viewer/annotationTypes'
import type { Mark, MarkData } from '../document-viewer/PageAnnotation'
import type { CompareView, PdfViewerHandle } from '../useCompareView'
import { OcrOverlay } from './OcrOverlay'
import { useOcrChars } from './useOcrChars'
import { WidgetTypes, WidgetTypesAlwaysShowControlBar } from './WidgetTypes'

/** The block whose button was pressed. */
interface PressedBlock {
  mark: Mark
  block: MarkData
  fileId: number
  viewer: PdfViewerHandle
  button: HTMLElement
}

/** The types of the difference marks, with the buttons that their blocks carry. */
export function useWidgetOperations(view: CompareView): AnnotationTypeEntry[] {
  const { getBlockOCRChars, copyOCRChars } = useOcrChars(() => view.compareId ?? -1)
  const overlays = new WeakMap<Mark, OcrOverlay>()

  async function toggleWidgetOCRContent({ mark, block, fileId, viewer, button }: PressedBlock) {
    const overlay = overlays.get(mark)
    if (overlay) return overlay.toggle()

    const indicator = ElLoading.service({ target: button })
    const chars = await getBlockOCRChars({ fileId, block }).finally(indicator.close)
    if (mark.destroyed || overlays.has(mark)) return
    overlays.set(mark, new OcrOverlay(mark, block, chars, viewer.getScale))
    overlays.get(mark)?.toggle()
  }

  function operation(name: string, title: string, run: (pressed: PressedBlock) => unknown): AnnotationOperationEntry {
    return {
      title,
      iconClassList: ['operation-icon', name],
      floatType: 'right-top',
      async handler({ annotation: mark, li: button }) {
        const block = mark.customData
        const viewer = block?.side && view.pdfViewers[block.side]
        if (!viewer) return
        try {
          await run({ mark, block, fileId: block.fileId ?? -1, viewer, button })
        } catch (error) {
          // The button is as it was, and the next press tries again.
          console.error(error)
        }
      },
    }
  }

  const ocrOperations = [
    operation('check-ocr', t('OCR解析结果'), toggleWidgetOCRContent),
    operation('copy-ocr', t('复制OCR解析结果'), ({ block, fileId }) =>
      copyOCRChars({ fileId, block, boxes: block.diffBox ?? [] }),
    ),
  ]
  const gotoNextpage = operation('cross-page', t('内容跨页，点击查看'), ({ block, viewer }) =>
    viewer.jumpToPage(block.page + 1),
  )
  const operationsByType: Partial<Record<string, AnnotationOperationEntry[]>> = {
    [WidgetTypes.diffBlockOCR]: ocrOperations,
    [WidgetTypes.diffBlockCrossPage]: [gotoNextpage],
    [WidgetTypes.diffBlockOCRCrossPage]: [...ocrOperations, gotoNextpage],
  }

  return Object.values(WidgetTypes).map((customType) => ({
    type: AnnotationType.Square,
    customType,
    classNames: [],
    operation: operationsByType[customType] ?? [],
    isAlwaysShowControlBar: WidgetTypesAlwaysShowControlBar.includes(customType),
  }))
}
