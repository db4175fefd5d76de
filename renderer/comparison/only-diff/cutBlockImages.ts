import { awaitNextTask } from '@/base/timing/awaitNextTask'
import { expandBox } from '@/base/values/boxes'
import type { DiffId, Side } from '@/session/protocol/DiffRecord'
import { EXTRA_DIFF_TYPE } from '@/store/differenceTypes'
import type { DiffBox } from '@/store/formatDiff'
import type { ImageBox } from '../blocks/boxOnImage'
import type { BlockIdentificationTools } from '../identification/BlockIdentificationTools'
import { blocksOf, boxesOf, type ShownDiff } from '../ShownDiff'
import { getBoxesData, OUTLINE_WIDTH } from './getBoxesData'

/** How long the cutting may keep the page busy before it lets it paint, in milliseconds. */
const SLICE = 12

export interface BlockPicture {
  image: HTMLCanvasElement
  /** In CSS pixels. */
  width: number
  boxes: ImageBox[]
}

/** One difference as a pane shows it. */
export interface OnlyDiffEntry {
  id: DiffId
  pictures: BlockPicture[]
}

interface Source {
  tools: BlockIdentificationTools
  seat: Side
  /** The degrees by which a page, counted from 0, has to be turned to stand upright. */
  rotationOf(page: number): number
  signal: AbortSignal
}

const hasArea = ({ outline: [x0, y0, x1, y1] }: DiffBox) => x1 > x0 && y1 > y0

/** Cuts the blocks of the differences out of their pages, holding one page at a time. A page that fails is left out. */
export async function cutBlockImages(diffs: readonly ShownDiff[], source: Source) {
  const { tools, seat, rotationOf, signal } = source
  const images = new Map<DiffBox, HTMLCanvasElement>()
  const failedPages: number[] = []

  for (const [page, blocks] of blocksByPage(diffs, seat)) {
    if (signal.aborted) break
    try {
      const pageCanvas = await tools.getPageCanvas(page + 1)
      // Copying a page is a slice's work by itself.
      await awaitNextTask()
      const cut = { pageNumber: page + 1, pageCanvas, pageCanvasRotation: rotationOf(page) }
      let sliceEnd = performance.now() + SLICE
      for (const block of blocks) {
        images.set(block, tools.cropBlock({ ...cut, outline: expandBox(block.outline, OUTLINE_WIDTH) }))
        if (performance.now() < sliceEnd) continue
        await awaitNextTask()
        sliceEnd = performance.now() + SLICE
      }
      // Gives its pixels back now, not when the collector comes round.
      pageCanvas.width = 0
    } catch {
      failedPages.push(page)
    }
  }

  const entries = diffs.map((diff) => ({ id: diff.id, pictures: picturesOf(diff, seat, images) }))
  return { entries: entries.filter(({ pictures }) => pictures.length > 0), failedPages }
}

/** What is equal is not worth a page of its own, but is cut from those that are drawn anyway. */
function blocksByPage(diffs: readonly ShownDiff[], seat: Side): Map<number, DiffBox[]> {
  const blocks = diffs.flatMap((diff) => blocksOf(diff, seat)).filter(hasArea)
  const pages = new Map<number, DiffBox[]>()
  for (const { page, type } of blocks) if (type !== EXTRA_DIFF_TYPE.EQUAL) pages.set(page, [])
  for (const block of blocks) pages.get(block.page)?.push(block)
  return pages
}

function picturesOf(diff: ShownDiff, seat: Side, images: ReadonlyMap<DiffBox, HTMLCanvasElement>): BlockPicture[] {
  return blocksOf(diff, seat).flatMap((block) => {
    const image = images.get(block)
    if (!image) return []
    const width = image.width / devicePixelRatio
    const outlines = boxesOf(diff, seat).flatMap(({ page, outline }) => (page === block.page ? [outline] : []))
    return [{ image, width, boxes: getBoxesData(outlines, block.outline, width) }]
  })
}
