import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import { sortBy, uniqBy } from 'lodash-es'
import { renamePictures } from '../compare/prepare/shareDrawings'
import { findPrinted, type PrintedPicture } from '../documents/pdf/matchPictures'
import type { ReadDocument } from '../documents/ReadDocument'
import { withEngine } from '../documents/withEngine'
import { runsOf } from './OfficeDocument'
import type { RenderedDocument } from './renderDocument'

/**
 * Lets the pictures of a Word document and those of its print have the same hash where they look alike: programs pack them
 * anew.
 */
export async function sharePictures(
  pair: readonly (ReadDocument | RenderedDocument)[],
  prints: readonly PrintedPicture[],
  onPicture?: () => void,
): Promise<void> {
  const sources = pair.flatMap((document) => ('sources' in document ? [...document.sources.values()] : []))
  const objects = sources.flatMap(runsOf).flatMap(({ object }) => object ?? [])
  const pictures = uniqBy(objects, ({ hash, picture }) => `${hash} ${picture?.recoloring}`)
  const matches: { own: string; printed: string; difference: number }[] = []
  for (const { hash, picture } of pictures) {
    const pixels = picture && (await withEngine(({ FPDF }) => FPDF.readPictureFile(picture.bytes)))
    if (!pixels) continue
    const [left, top, right, bottom] = (picture.cutOff ?? [0, 0, 0, 0]).map((share) => Math.max(share, 0))
    const shown: Box = [left, top, 1 - right, 1 - bottom]
    for (const [printed, difference] of findPrinted({ pixels, shown, recoloring: picture.recoloring }, prints))
      matches.push({ own: hash, printed, difference })
    onPicture?.()
  }
  // a print may hold one picture in several sizes, and a document the same one in several files
  const names = new Map<string, string>()
  for (const { own, printed } of sortBy(matches, 'difference')) {
    const name = names.get(own) ?? names.get(printed) ?? own
    if (!names.has(own)) names.set(own, name)
    if (!names.has(printed)) names.set(printed, name)
  }
  renamePictures(pair, names)
}
