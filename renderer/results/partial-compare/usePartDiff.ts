import { shallowReactive, shallowRef } from 'vue'
import { useLifetime } from '@/base/timing/useLifetime'
import type { ImageBox } from '@/comparison/blocks/boxOnImage'
import { stackTops } from '@/comparison/control-bar/stackTops'
import { SIDES } from '@/comparison/ShownDiff'
import { getElementCompareResult } from '@/session/api/compareResults'
import { showFailure } from '@/session/errors/showFailure'
import type { DiffRecord, Side } from '@/session/protocol/DiffRecord'
import { type DiffTypeDetail, EXTRA_DIFF_TYPE, getDiffTypeDetail } from '@/store/differenceTypes'
import { reverseDiffData } from '@/store/formatDiff'
import type { PickedBlocks } from './PickedBlocks'
import { partDiffBoxes } from './partDiffBoxes'

/** From one icon's top to the next one's, in CSS pixels. */
const ICON_GAP = 24

export interface PartDiffItem extends Record<Side, ImageBox[]> {
  type: DiffTypeDetail
  /** Where its icon stands, in CSS pixels from the top of the images. */
  top: number
}

/** Fetches the images of two blocks and the differences between them. */
export function usePartDiff({ compareId, blocks, viewers, reverse }: PickedBlocks) {
  const images = shallowReactive<Partial<Record<Side, HTMLCanvasElement>>>({})
  /** The differences; unknown until the server has answered, and after a failure. */
  const diffResult = shallowRef<PartDiffItem[]>()
  const loading = shallowRef(true)
  const lifetime = useLifetime()

  async function drawImage(side: Side, width: number) {
    const { pageNumber, outline } = blocks[side]
    images[side] = await viewers[side]?.drawBlockImage({ page: pageNumber - 1, outline }, width)
  }

  async function fetchRecords(): Promise<DiffRecord[]> {
    const [first, second] = reverse ? [blocks.right, blocks.left] : [blocks.left, blocks.right]
    const { result } = (await getElementCompareResult(compareId, { lindex: first.index, rindex: second.index })).data
    if (reverse) reverseDiffData(result)
    return result.filter(({ type }) => type !== EXTRA_DIFF_TYPE.EQUAL)
  }

  function toItems(records: readonly DiffRecord[], width: number): PartDiffItem[] {
    const items = records.map((record) => ({
      left: partDiffBoxes(record.left_box, blocks.left.outline, width),
      right: partDiffBoxes(record.right_box, blocks.right.outline, width),
      type: getDiffTypeDetail(record.type),
    }))
    const wanted = items.map(({ left }) => left.at(0)?.top ?? 0)
    const tops = stackTops(wanted, ICON_GAP, 0)
    return items.map((item, index) => ({ ...item, top: tops[index] }))
  }

  /** The images are `width` CSS pixels wide. */
  async function load(width: number) {
    try {
      await Promise.all(SIDES.map((side) => drawImage(side, width)))
      diffResult.value = toItems(await fetchRecords(), width)
    } catch (failure) {
      if (!lifetime.aborted) showFailure(failure)
    } finally {
      loading.value = false
    }
  }

  return { images, diffResult, loading, load }
}
