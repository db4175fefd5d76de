import type { Place } from '@/store/formatDiff'
import { ptToPx } from '../identification/outlines'
import { getScale } from './pageLayout'
import type { ComparedDocument } from './useComparedDocument'

/** A small block is not drawn finer than this many times its size on paper, since its whole page is drawn for it. */
const FINEST = 3

/** An image of a block that is sharp at `width` CSS pixels. The page is drawn for it: the viewer may have dropped its own. */
export async function drawBlockImage(viewer: ComparedDocument, { page, outline }: Place, width: number) {
  const opened = viewer.opened.value
  if (!opened) throw new Error('The document is not open')
  const { app, predictionTools: tools } = opened
  const zoom = Math.min(width / ptToPx(outline[2] - outline[0]), FINEST)
  const pageCanvas = await tools.getPageCanvas(page + 1, zoom / getScale(app))
  return tools.cropBlock({ pageNumber: page + 1, outline, pageCanvas, pageCanvasRotation: viewer.rotationOf(page) })
}
