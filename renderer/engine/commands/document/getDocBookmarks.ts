/*
 * Reads the outline as a flat list of records, each with its children and title resolved from
 * pointers.
 */
import type { Command } from '@engine/ExecuteContext'
import type { EngineMemory } from '@platform/pdf-engine/EngineModule'
import { callWithLength, readInt32s, readUtf8 } from '../memory'
import type { BookmarkRecord } from '../results'

/** An engine record is eight 32-bit integers. */
const RECORD_FIELDS = 8

export function getDocBookmarks(): Command<BookmarkRecord[]> {
  return ({ module, FPDF, docHandle }) => {
    const { ptr, length } = callWithLength(module, (cell) => FPDF.getBookmarks(docHandle, cell))
    try {
      // A record takes 8 times 4 = 32 bytes, so the one at position 2 starts at ptr + 64.
      return Array.from({ length }, (_, position) => readRecord(module, ptr + position * RECORD_FIELDS * 4))
    } finally {
      // readRecord has already copied titles and children into JavaScript values, so the result
      // does not depend on this memory.
      FPDF.freeBookmarks(ptr, length)
    }
  }
}

function readRecord(module: EngineMemory, ptr: number): BookmarkRecord {
  const [index, parent, page, level, childCount, childrenPtr, titleSize, titlePtr] = readInt32s(
    module,
    ptr,
    RECORD_FIELDS,
  )
  const children = readInt32s(module, childrenPtr, childCount)
  return { index, parent, page, level, children, title: readUtf8(module, titlePtr, titleSize) }
}
