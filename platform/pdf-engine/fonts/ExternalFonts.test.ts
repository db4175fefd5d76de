/*
 * Runs the engine with a font provider that serves one listed file from memory, and checks when
 * the font is fetched and what is left when its bytes are useless. The last test needs no engine:
 * it parses a list and picks from it directly.
 */
import { readFileSync } from 'node:fs'
import { TormelSDK } from '@engine/TormelSDK'
import { openInEngine } from '@tests/fixtures/openInEngine'
import { expect, test } from 'vitest'
import type { FontProvider } from '../EngineModule'
import { parseFontList, pickFont } from './fontList'

const FONT = readFileSync('node_modules/@embedpdf/fonts-sc/fonts/NotoSansHans-Regular.otf')

/** Opens pages in a module of their own whose provider has one font, and tells whether each has ink on it. */
async function drawWithFont(pages: string[], served: Uint8Array) {
  // Filled while the pages are drawn below, so it is complete only after `hasInk` has been worked
  // out.
  const requested: string[] = []
  const fontUtils: FontProvider = {
    // The list must lie in a block from `malloc`, because ExternalFonts frees it once parsed. Its
    // path holds a colon on purpose: fields are counted from the end of the line.
    getFontList(module, lengthCell) {
      const list = new TextEncoder().encode(`@C:/fonts/sans.otf:思源黑体:80:0:${FONT.length}:0:0:0\n`)
      const ptr = module.malloc(list.length)
      module.HEAPU8.set(list, ptr)
      module.HEAPU32[lengthCell / 4] = list.length
      return ptr
    },
    getFontData(module, _fileSystem, namePtr, nameLength, destination, offset, length) {
      requested.push(new TextDecoder().decode(module.HEAPU8.subarray(namePtr, namePtr + nameLength)))
      module.HEAPU8.set(served.subarray(offset, offset + length), destination)
    },
  }
  const { run } = await openInEngine({ pages }, { moduleOptions: { fontUtils } }, new TormelSDK())
  // Paper is 255 in each byte, so a value under 200 means that something was drawn.
  const hasInk = pages.map((_, page) =>
    run('getPageImageData', { page, width: 300, height: 420, rotation: 0 }).some((value) => value < 200),
  )
  return { hasInk, requested, text: run('getTextContent', 0, 2, 0) }
}

test('Chinese text without its font is drawn with a listed one, which is fetched once', async () => {
  expect(await drawWithFont(['甲方', '乙方'], FONT)).toMatchObject({
    hasInk: [true, true],
    requested: ['@C:/fonts/sans.otf'],
  })
})

test('Latin text fetches no Chinese font', async () => {
  expect(await drawWithFont(['Party'], FONT)).toMatchObject({ hasInk: [true], requested: [] })
})

// Zeros match no font signature, so `fontTable` rejects them and no handle is given out.
test('a font that arrives as zeros still leaves the text', async () => {
  expect((await drawWithFont(['甲方'], new Uint8Array(FONT.length))).text).toBe('甲方')
})

test.each([
  { name: 'Times New Roman,Regular', charset: 0, path: '/times' },
  { name: 'KaiTi', charset: 134, path: '/kai' },
  { name: 'FZXBSJW', charset: 134, path: '/song' },
  { name: 'Unknown', charset: 136, path: '/ming' },
  { name: 'Unknown', charset: 128, path: '/song' },
  { name: 'Helvetica-BoldOblique', charset: 0, path: '/sans-bi' },
  { name: 'Calibri', charset: 204, path: '/sans' },
  { name: 'Arial Unicode MS', charset: 134, path: '/song' },
  { name: 'Times-Roman', charset: 0, path: undefined },
  { name: '../../etc/passwd', charset: 0, path: undefined },
])('$name in the character set $charset is served by $path', ({ name, charset, path }) => {
  const lines = [
    '/times:TimesNewRoman',
    '/ming:MingLiU',
    '/song:SimSun',
    '/kai:KaiTi',
    '/sans:LiberationSans-Regular',
    '/sans-bi:LiberationSans-BoldItalic',
  ]
  // NODATA has no path and is dropped.
  const fonts = parseFontList(`NODATA\n${lines.map((line) => `${line}:80:0:9:0:0:0\r\n`).join('')}`)
  expect(pickFont(fonts, name, charset)?.path).toBe(path)
})
