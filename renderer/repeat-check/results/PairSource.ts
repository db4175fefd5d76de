import type { CompareData } from '@/comparison/PdfCompareProps'
import type { IgnoringSource } from '@/results/useIgnoring'
import type { CompareId } from '@/session/protocol/DiffRecord'
import type { DiffItem } from '@/store/formatDiff'

/** Where a result page has its pair from, and how it reads a repeat point. */
export interface PairSource extends IgnoringSource {
  result: IgnoringSource['result'] &
    Required<Pick<CompareData, 'compareDetail' | 'filesInfo'>> & { diffResult: readonly DiffItem[] }
  /** Forgets the pair, and with it every answer that is still under way. */
  reset(): void
  loadInfo(routeId: string): Promise<unknown>
  /** Everything that needs the pair's record, started together. The page goes on with what arrives of it. */
  loadContent(compareId: CompareId): Promise<unknown>[]
  /** The points as the view steps through them, where that is not `diffResult`. */
  listPoints?(): readonly DiffItem[]
  /** Selects what the address names, where that is no single point. True when it did. */
  restoreSelection?(): boolean

  /** The sides are swapped. What the server is asked for later still comes with those of the upload. */
  isReverse?(): boolean

  /** Points with the same text are ignored together. */
  textOf(point: DiffItem): string
  rightTextsOf(point: DiffItem): string[]
  /** Equal for points with the same left passage at the same place. */
  leftKeyOf(point: DiffItem): string
}
