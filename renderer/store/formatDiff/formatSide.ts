/*
 * Fills in one side of a record: text boxes, outline blocks, and the first box to go to. PDF sides
 * are built from the rectangle maps, HTML sides get empty lists. `updateSubFileId` corrects the
 * right side afterwards, so it has to run once that side is set.
 */
import type { DiffRecord, Side, SideRectMaps } from '@/session/protocol/DiffRecord'
import { DIFF_TYPE } from '../differenceTypes'
import type { DiffBox, SideBoxes } from './DiffItem'
import { formatBox } from './formatBox'

export type RenderMode = 'pdf' | 'html'

type SidedRecord = DiffRecord & Partial<SideBoxes>

/**
 * Null, undefined and unknown modes all count as "pdf".
 */
export function normalizeRenderMode(mode?: string | null): RenderMode {
  return mode === 'html' ? 'html' : 'pdf'
}

/** The side's changed text, followed by its look-alike characters. */
export function formatTextBoxes(
  record: SideRectMaps & { type: string },
  side: Side,
  fileId: DiffBox['fileId'],
): DiffBox[] {
  const boxes = formatBox(side === 'left' ? record.left_box : record.right_box, fileId, record.type)
  const similar = side === 'left' ? record.left_similar_boxes : record.right_similar_boxes
  // Look-alikes are formatted in a call of their own, so one that covers a text box is kept and
  // not dropped as a duplicate.
  return similar ? boxes.concat(formatBox(similar, fileId, DIFF_TYPE.SIMILAR)) : boxes
}

export function setSideBoxes(record: Partial<SideBoxes>, side: Side, boxes: DiffBox[], blocks: DiffBox[]): void {
  // This is the same object as in the list, so a later change of its `fileId` shows in both
  // places.
  const firstBox = boxes[0] ?? blocks[0] ?? null
  if (side === 'left') {
    record.leftBoxes = boxes
    record.leftBlocks = blocks
    record.leftFirstBox = firstBox
  } else {
    record.rightBoxes = boxes
    record.rightBlocks = blocks
    record.rightFirstBox = firstBox
  }
}

export function formatPdfSideDiffData(record: SidedRecord, side: Side, fileId: DiffBox['fileId']): void {
  const blocks = formatBox(side === 'left' ? record.left_outline : record.right_outline, fileId, record.type)
  setSideBoxes(record, side, formatTextBoxes(record, side, fileId), blocks)
}

/**
 * Overwrites both lists and sets the first box to null, even if the record holds rectangles.
 */
export function formatHtmlSideDiffData(record: Partial<SideBoxes>, side: Side): void {
  setSideBoxes(record, side, [], [])
}

export function updateSubFileId({ sub_file_id: fileId, rightBoxes, rightBlocks }: SidedRecord): void {
  // With no sub file, the boxes keep the file id that they were made with.
  if (!fileId) return
  for (const box of [...(rightBoxes ?? []), ...(rightBlocks ?? [])]) box.fileId = fileId
}
