/*
 * Draws six texts, each under a clip rectangle of its own, saves the document and reads its lines
 * back twice: once without invisible text, where only characters that show enough may remain, and
 * once with it, where all six lines return.
 */
import { clip, endPath, PDFDocument, popGraphicsState, pushGraphicsState, rectangle } from 'pdf-lib'
import { expect, test } from 'vitest'
import { createEngineModule } from '../../createEngineModule'
import { readDocumentLayout } from '../../readDocumentLayout'
import { readEngineBinary } from '../../readEngineBinary'

const SIZE = 20

test('text that is cut off is left out, but for the characters that partly show', async () => {
  const document = await PDFDocument.create()
  const other = await PDFDocument.create()
  other.addPage([300, 300]).drawText('in a form', { x: 0, y: 100, size: SIZE })
  const [form] = await document.embedPdf(other)
  const page = document.addPage([300, 300])
  /** Leaves only the left edge to be seen. */
  function cutTo(bottom: number, [width, height]: [number, number], draw: () => void) {
    page.pushOperators(pushGraphicsState(), rectangle(0, bottom, width, height), clip(), endPath())
    draw()
    page.pushOperators(popGraphicsState())
  }
  const write = (text: string, y: number) => () => page.drawText(text, { x: 0, y, size: SIZE })

  cutTo(240, [300, 60], write('whole', 250))
  cutTo(225, [300, 30], write('lower half missing', 220))
  // An H in Helvetica is 0.722 × 20 = 14.4 points wide. The clip of 20 shows the first whole, 5.6
  // points of the second and nothing of the rest, so HH remains.
  cutTo(180, [SIZE, 60], write('HHHH', 190))
  cutTo(180, [300, 60], write('below the edge', 150))
  cutTo(180, [300, 0], write('nothing to be seen', 180))
  // The clip stands outside the form here, and the form's text at 100 lies below its lower edge of
  // 180.
  cutTo(180, [300, 60], () => page.drawPage(form))

  const engine = await createEngineModule({ wasmBinary: await readEngineBinary() })
  const bytes = await document.save()
  const read = (keepInvisibleText: boolean) =>
    readDocumentLayout(engine, bytes, { keepInvisibleText })
      .pages[0].blocks.flatMap(({ lines }) => lines)
      .map(({ chars }) => chars.map(({ text }) => text).join(''))
  expect(read(false)).toEqual(['whole', 'lower half missing', 'HH'])
  expect(read(true)).toHaveLength(6)
})
