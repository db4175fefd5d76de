import type { AnnotationData } from '../annotationRecords'
import type { GridCell } from '../viewerUtils'

type GridFields = Pick<AnnotationData, 'hLines' | 'vLines' | 'spanCellData'>

/** PDF has no entries for a table's lines and merged cells, so a document holds them as one text. */
export function toTableGridText({ hLines = [], vLines = [], spanCellData = [] }: GridFields): string {
  return JSON.stringify({ hLines, vLines, spanCellData })
}

/** Reads a table's grid; nothing for a text that is no sound one, since a document can hold anything: one cell then. */
export function fromTableGridText(text: string): GridFields | undefined {
  try {
    const { hLines, vLines, spanCellData }: Record<string, unknown> = JSON.parse(text)
    if (!areLines(hLines) || !areLines(vLines) || !Array.isArray(spanCellData)) return undefined
    const isCell = (cell: unknown): cell is GridCell =>
      Array.isArray(cell) && isIndexUpTo(cell[0], hLines.length) && isIndexUpTo(cell[1], vLines.length)
    const isGroup = (group: unknown): group is GridCell[] => Array.isArray(group) && group.every(isCell)
    return spanCellData.every(isGroup) ? { hLines, vLines, spanCellData } : undefined
  } catch {
    return undefined
  }
}

function areLines(value: unknown): value is number[] {
  return Array.isArray(value) && value.every((pos, index) => Number.isFinite(pos) && pos >= (value[index - 1] ?? 0))
}

function isIndexUpTo(value: unknown, last: number): boolean {
  return typeof value === 'number' && Number.isInteger(value) && value >= 0 && value <= last
}
