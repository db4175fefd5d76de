import { readFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import type { PredictionBlock } from '@/session/api/compareResults'
import type { Rect } from '@/session/protocol/DiffRecord'
import { ApiError } from '../base/ApiError'
import type { TextStyle } from '../documents/Token'

/** A stretch of a document's text, in UTF-16 units; `to` is excluded. */
export interface Stretch {
  from: number
  to: number
}

/** What one page has of a paragraph or a table. Its index is its place in the list. */
export interface TextBlock
  extends Stretch,
    Pick<PredictionBlock, 'page' | 'outline' | 'continued' | 'grid' | 'merged'> {
  type: 'paragraph' | 'title' | 'image' | 'page_header' | 'page_footer' | 'table'
  /** For a table: its cells by row and column. The places that a merged cell covers are empty. */
  rows?: Stretch[][]
}

/**
 * A PDF's text as one string, and the place of each of its characters apart from it: a search has to read the one,
 * and only looks into the other.
 */
export interface DocumentText {
  /** The body in reading order, then what stands outside it. */
  text: string
  /** In the order of the text. */
  blocks: TextBlock[]
  /** The stretches that are compared by more than their text. */
  looks: (Stretch & { styles?: readonly TextStyle[]; hash?: string })[]
  /** Each unit's box, in points of the page as shown, and four times its line's number plus the line's direction. */
  places: Float32Array
}

export const PLACE_SIZE = 5

/** Stands in the text for a picture. */
export const PICTURE = '\ufffc'

/** Where an upload's text is kept: beside the upload, which is at `path`. */
export const textPathOf = (path: string) => `${path}.text.json`
export const placesPathOf = (path: string) => `${path}.places`

export function boxAt({ places }: DocumentText, unit: number): Rect {
  const edge = (index: number) => Math.round(places[unit * PLACE_SIZE + index] * 100) / 100
  return [edge(0), edge(1), edge(2), edge(3)]
}

export async function readDocumentText(path: string): Promise<DocumentText> {
  try {
    const json = await readFile(textPathOf(path), 'utf8')
    // Read in one go and without a copy: some milliseconds, where the megabytes would take dozens of turns otherwise.
    const { buffer, byteOffset, length } = readFileSync(placesPathOf(path))
    return {
      ...JSON.parse(json),
      places: new Float32Array(buffer, byteOffset, length / Float32Array.BYTES_PER_ELEMENT),
    }
  } catch (error) {
    if (!(error instanceof Error && 'code' in error && error.code === 'ENOENT')) throw error
    throw new ApiError(409, '这次比对没有保存文档的文字，请重新比对后再试')
  }
}
