/*
 * Prints one paragraph for each way of showing or hiding a text, then reads the PDF's lines back.
 * Each paragraph says its own name, so the lines that return tell which cases were taken for
 * visible. Without invisible text only the first group may return; with it both do, in the order
 * of painting.
 */
import { printInChromium } from '@tests/fixtures/printInChromium'
import { fileBrowser } from '@tests/harness/fileBrowser'
import { expect, test } from 'vitest'
import { createEngineModule } from '../../createEngineModule'
import { readDocumentLayout } from '../../readDocumentLayout'
import { readEngineBinary } from '../../readEngineBinary'

/** One grey pixel. */
const PICTURE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNoAAAAggCBd81ytgAAAABJRU5ErkJggg=='
/**
 * Without the exact colours Chromium drops backgrounds in print, and the grounds and covers would
 * be gone. A name must fit into the 200 pixels, since a wrapped one would be read as two lines.
 */
const STYLE = `
  p { position: relative; width: 200px; print-color-adjust: exact }
  i { position: absolute; inset: 0 }
  img { position: absolute; left: 0; top: 0; width: 100%; height: 100% }`

/**
 * The translucent cover has an opacity of 187 in 255, so black text under it still differs from
 * white by 68 in each colour, 204 together, far above the 12 that count as visible.
 */
const SEEN = {
  'white on a dark ground': '<p style="background: #234; color: white">TEXT</p>',
  'white on a picture': `<p style="color: white"><img src="${PICTURE}" style="z-index: -1">TEXT</p>`,
  'under a translucent cover': '<p>TEXT<i style="background: #fffb"></i></p>',
  'under a highlighter': '<p>TEXT<i style="background: yellow; mix-blend-mode: multiply"></i></p>',
  'cut out of a ground': '<p style="color: transparent; background: linear-gradient(red, blue) text">TEXT</p>',
}
const HIDDEN = {
  'under a white box': '<p>TEXT<i style="background: white"></i></p>',
  'under a black bar': '<p>TEXT<i style="background: black"></i></p>',
  'under a picture': `<p>TEXT<img src="${PICTURE}"></p>`,
  'white on white paper': '<p style="color: white">TEXT</p>',
  'black on a black ground': '<p style="background: black">TEXT</p>',
}

test('text that nobody can see is left out, unless all text is wanted', async () => {
  // The visible cases come first, which the comparisons below rely on, as they check order too.
  const looks = Object.entries({ ...SEEN, ...HIDDEN })
  const lines = looks.map(([name, html]) => html.replace('TEXT', name))
  const page = await (await fileBrowser()).newPage()
  const pdf = await printInChromium(page, { html: `<style>${STYLE}</style>${lines.join('')}` })
  const engine = await createEngineModule({ wasmBinary: await readEngineBinary() })
  const read = (keepInvisibleText: boolean) =>
    readDocumentLayout(engine, pdf, { keepInvisibleText })
      .pages[0].blocks.flatMap(({ lines }) => lines)
      .map(({ chars }) => chars.map(({ text }) => text).join(''))
  expect(read(false)).toEqual(Object.keys(SEEN))
  expect(read(true)).toEqual(looks.map(([name]) => name))
})
