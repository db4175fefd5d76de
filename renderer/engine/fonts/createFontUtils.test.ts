import { createEngineModule } from '@platform/pdf-engine/createEngineModule'
import { readEngineBinary } from '@platform/pdf-engine/readEngineBinary'
import { beforeEach, expect, test, vi } from 'vitest'
import { readUtf8, withBytes, withText } from '../commands/memory'
import { createFontUtils } from './createFontUtils'
import { fetchBytesSync } from './fetchBytesSync'

vi.mock('./fetchBytesSync')

type Options = Parameters<typeof createFontUtils>[0]

const module = await createEngineModule({ wasmBinary: await readEngineBinary() })
const encode = (text: string) => new TextEncoder().encode(text)
const fileSystem = { readFile: (path: string) => encode(`disk ${path}`) }

// Every file holds its own address. The cache outlives a test, so each test names fonts of its own.
beforeEach(() => {
  vi.mocked(fetchBytesSync).mockReset()
  vi.mocked(fetchBytesSync).mockImplementation((address) => {
    if (address.includes('offline')) throw new Error('offline')
    return address.includes('missing') ? undefined : encode(address)
  })
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

function readList(options: Options) {
  return withBytes(module, new Uint8Array(4), (cell) => {
    const ptr = createFontUtils(options).getFontList(module, cell)
    return ptr && readUtf8(module, ptr, module.HEAPU32[cell / 4])
  })
}

/** What the provider leaves in a destination that was full of "?". */
function readFont(name: string, offset: number, length: number, options: Options = {}) {
  return withText(module, name, (namePtr, nameSize) =>
    withText(module, '?'.repeat(length), (out) => {
      const provider = createFontUtils({ fontHostServer: 'host', ...options })
      provider.getFontData(module, fileSystem, namePtr, nameSize, out, offset, length, 0)
      return readUtf8(module, out, length)
    }),
  )
}

test.each<{ options: Options; list: string | 0 }>([
  { options: { disableExternalFont: true, fontHostServer: 'host' }, list: 'NODATA' },
  { options: { defaultFontServer: 'default' }, list: 'default/fonts.info' },
  { options: { defaultFontServer: 'default', fontHostServer: 'host' }, list: 'host/fonts.info' },
  { options: { fontHostServer: 'host', systemFontListURL: 'list' }, list: 'list' },
  { options: { fontHostServer: 'missing' }, list: 0 },
  { options: { fontHostServer: 'offline' }, list: 0 },
  { options: {}, list: 0 },
  {
    options: {
      systemFontsData: [
        { path: '/a', name: '宋体', size: 7 },
        { path: 'b', name: 'B', size: 9, useBrowserApi: true },
      ],
    },
    list: '@/a:宋体:80:0:7:0:0:0\n@useBrowserApib:B:80:0:9:0:0:0\n',
  },
])('the font list for $options', ({ options, list }) => {
  expect(readList(options)).toBe(list)
})

test.each<{ name: string; isDesktopEnv?: boolean; options?: Options; bytes: string }>([
  { name: '/a', bytes: 'host/a' },
  { name: '@/b', bytes: 'host/b' },
  { name: '@/c', isDesktopEnv: true, bytes: 'disk /c' },
  { name: '@https@d/e@f', isDesktopEnv: true, bytes: 'https://d/e@f' },
  {
    name: '@/g',
    options: { systemFontsData: [{ path: '/g', name: 'G', size: 3, dataBuffer: encode('own') }] },
    bytes: 'own',
  },
  { name: '@/h', options: { systemFontsData: [{ path: '/h', name: 'H', size: 7 }] }, bytes: 'disk /h' },
  { name: '@/unlisted', options: { systemFontsData: [] }, bytes: '\0\0' },
  { name: '/offline', bytes: '\0\0' },
  { name: '/off', options: { disableExternalFont: true }, bytes: '??' },
])('the font $name reads as $bytes', ({ name, isDesktopEnv, options, bytes }) => {
  module.isDesktopEnv = isDesktopEnv
  expect(readFont(name, 0, bytes.length, options)).toBe(bytes)
})

test('the last five windows are served without a request', () => {
  const read = (...offsets: number[]) => offsets.map((offset) => readFont('/window', offset, 1)).join('')
  expect(read(0, 1, 2, 3, 4, 5, 1, 5)).toBe('host/wow')
  expect(fetchBytesSync).toHaveBeenCalledTimes(6)
  expect(read(0)).toBe('h')
  expect(fetchBytesSync).toHaveBeenCalledTimes(7)
})

test.each(['/missing', '/short'])('a window that %s does not have reads as zeros and is not remembered', (name) => {
  expect([readFont(name, 9, 2), readFont(name, 9, 2)]).toEqual(['\0\0', '\0\0'])
  expect(fetchBytesSync).toHaveBeenCalledTimes(2)
})
