import { computed } from 'vue'
import type { Side } from '@/session/protocol/DiffRecord'
import { store } from '@/store/store'

/** Whether the documents of the loaded result are scans, in part or whole. */
export function useOcr() {
  const hasScans = (side: Side) =>
    computed(() => Object.values(store.state.pdfDiffResultModule.fileIsOCR[`${side}_ocr`] ?? {}).some(Boolean))
  return { leftPdfIsOcr: hasScans('left'), rightPdfIsOcr: hasScans('right') }
}
