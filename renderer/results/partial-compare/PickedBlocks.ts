import type { PdfViewerHandle } from '@/comparison/useCompareView'
import type { CompareId, Side } from '@/session/protocol/DiffRecord'
import type { PredictBlockSelection } from '@/store/modules/pdfDiffResult/state'

/** Two blocks to compare, by the sides on which they are shown. */
export interface PickedBlocks {
  compareId: CompareId
  blocks: Record<Side, PredictBlockSelection>
  viewers: Record<Side, Pick<PdfViewerHandle, 'drawBlockImage'> | null | undefined>
  /** The server's left document is shown on the right. */
  reverse?: boolean
}
