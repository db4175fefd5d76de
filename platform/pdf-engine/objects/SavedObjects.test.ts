import { openInEngine } from '@tests/fixtures/openInEngine'
import { PDFName, PDFRef, PDFString } from 'pdf-lib'
import { expect, test } from 'vitest'
import { KIND, pdfArray, pdfDictionary, pdfName, pdfNumber, pdfReference, pdfString } from './PdfValue'

test.each([{}, { objectStreams: true }, { password: '密码' }])(
  'reads layers and objects of a file with %o',
  async (how) => {
    const layers = [
      { name: '批注 (1)', visible: true },
      { name: 'Draft', visible: false },
    ]
    const { run } = await openInEngine(
      {
        ...how,
        pages: ['Text'],
        layers,
        edit({ context, catalog }) {
          const ref = PDFRef.of(500)
          const List = [1, 2, ref, -0.5, true]
          context.assign(ref, context.obj({ List, Text: PDFString.of('a\\)\\\\b\\n'), Name: PDFName.of('A B') }))
          catalog.set(PDFName.of('Sample'), ref)
        },
      },
      { password: how.password },
    )

    expect(run('getDocLayers')).toMatchObject(layers)
    const items = [pdfNumber(1), pdfNumber(2), pdfReference('obj500'), pdfNumber(-0.5)]
    expect(run('getIndirectObject', 500)).toEqual(
      pdfDictionary({
        List: pdfArray([...items, { _type: KIND.boolean, data: true }]),
        Text: pdfString('a)\\b\n'),
        Name: pdfName('A B'),
      }),
    )
    expect(run('getIndirectObject', 499)).toBeNull()
  },
)
