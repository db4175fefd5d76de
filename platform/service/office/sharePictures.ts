import { MOST_LOOKS, type PictureLook } from '@platform/pdf-engine/layout/whole-page/PictureLook'
import { renamePictures } from '../compare/prepare/shareDrawings'
import { matchPictures } from '../documents/pdf/matchPictures'
import type { ReadDocument } from '../documents/ReadDocument'
import { withEngine } from '../documents/withEngine'
import type { Block, Row, Run } from './OfficeDocument'
import type { RenderedDocument } from './renderDocument'

const runsOf = (block: Block | Row): Run[] => {
  if ('runs' in block) return block.runs
  return 'cells' in block ? block.cells.flatMap(({ blocks }) => blocks.flatMap(runsOf)) : block.rows.flatMap(runsOf)
}

/** A picture as some programs print it: what is cut off turns white. */
function whiten({ width, height, colors }: PictureLook, [left, top, right, bottom]: readonly number[]): PictureLook {
  const isCutOff = (x: number, y: number) =>
    x < left * width || x >= (1 - right) * width || y < top * height || y >= (1 - bottom) * height
  const isWhite = (at: number) => isCutOff(Math.floor(at / 3) % width, Math.floor(at / 3 / width))
  return { width, height, colors: colors.map((color, at) => (isWhite(at) ? 255 : color)) }
}

/**
 * Lets the pictures of a Word document and those of its print have the same hash where they look alike: programs pack them
 * anew. `looks` are those in the print.
 */
export async function sharePictures(
  pair: readonly (ReadDocument | RenderedDocument)[],
  looks: ReadonlyMap<string, PictureLook>,
): Promise<void> {
  const all = new Map(looks)
  const sources = pair.flatMap((document) => ('sources' in document ? [...document.sources.values()] : []))
  for (const { object } of sources.flatMap(runsOf)) {
    if (!object?.picture || all.has(object.hash) || all.size >= 2 * MOST_LOOKS) continue
    const { bytes, cutOff } = object.picture
    const look = await withEngine(({ FPDF }) => FPDF.readPictureFile(bytes))
    if (look) all.set(object.hash, cutOff ? whiten(look, cutOff) : look)
  }
  renamePictures(pair, matchPictures(all))
}
