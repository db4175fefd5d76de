import type { EngineModule } from '../EngineModule'
import type { Pdfium } from '../Pdfium'
import { type ListedFont, parseFontList, pickFont } from './fontList'
import { fontTable } from './fontTable'

const BUILT_IN_FONTS = ['Courier', 'Helvetica', 'Symbol', 'Times-Roman', 'ZapfDingbats']
const DEFAULT_CHARSET = 1

/**
 * Gives PDFium the fonts that documents do not embed, through the module's hooks. Bytes are only ever asked for under
 * a path of the font list: a name from a document picks among the entries and goes no further.
 */
export class ExternalFonts {
  #list: ListedFont[] | undefined
  /** Every request to the provider is a download, so a file is asked for whole, and once. */
  readonly #files = new Map<ListedFont, Uint8Array>()

  constructor(
    private readonly pdfium: Pdfium,
    private readonly getModule: () => EngineModule,
  ) {}

  names(): string[] {
    return [...BUILT_IN_FONTS, ...this.#fonts().map(({ name }) => name)]
  }

  /** Registers an FPDF_SYSFONTINFO record. A font's handle is its position in the list, from 1. */
  install() {
    const { api, heap } = this.pdfium
    const callback = (signature: string, run: (...args: number[]) => number | undefined) =>
      api.pdfium.addFunction((_self: number, ...args: number[]) => {
        // An exception must not unwind through PDFium; the text is then drawn without the font.
        try {
          return run(...args) ?? 0
        } catch (error) {
          console.error('An external font could not be loaded', error)
          return 0
        }
      }, signature)

    const record = {
      version: 1,
      release: 0,
      enumFonts: callback('vii', (mapper) => void this.#announce(mapper)),
      mapFont: callback('iiiiiiii', (_weight, _italic, charset, _pitch, face) => this.#open(heap.text(face), charset)),
      getFont: callback('iii', (face) => this.#open(heap.text(face))),
      getFontData: callback('iiiiii', (handle, tag, buffer, size) => {
        const file = this.#files.get(this.#fonts()[handle - 1])
        return file && this.#answer(fontTable(file, tag >>> 0), buffer, size)
      }),
      // PDFium keeps one face for each name that it is told here.
      getFaceName: callback('iiiii', (handle, buffer, size) =>
        this.#answer(new TextEncoder().encode(`${this.#fonts()[handle - 1].name}\0`), buffer, size),
      ),
      getFontCharset: 0,
      deleteFont: 0,
    }
    api.FPDF_SetSystemFontInfo(heap.giveInts(Object.values(record)))
  }

  #announce(mapper: number) {
    const { api, heap } = this.pdfium
    // Only Latin names are told: for any other, PDFium would fetch the file at once, to look up its Latin name.
    for (const { name } of this.#fonts().filter((font) => /^[ -~]+$/.test(font.name))) {
      const text = heap.giveText(name)
      api.FPDF_AddInstalledFont(mapper, text, DEFAULT_CHARSET)
      heap.free(text)
    }
  }

  #open(name: string, charset?: number): number {
    const font = pickFont(this.#fonts(), name, charset)
    if (!font) return 0
    const file = this.#files.get(font) ?? this.#download(font)
    if (!fontTable(file, 0)) return 0
    this.#files.set(font, file)
    return this.#fonts().indexOf(font) + 1
  }

  #answer(bytes: Uint8Array | undefined, buffer: number, size: number): number {
    if (bytes && buffer && size >= bytes.length) this.pdfium.heap.HEAPU8.set(bytes, buffer)
    return bytes?.length ?? 0
  }

  #fonts(): ListedFont[] {
    const module = this.getModule()
    if (this.#list || !module.getExternalFontList) return this.#list ?? []
    const { heap } = this.pdfium
    const getList = module.getExternalFontList(module)
    this.#list = heap.withBlock(4, (lengthCell) => {
      const ptr = getList(lengthCell)
      const text = ptr ? heap.text(ptr, heap.int(lengthCell)) : ''
      heap.free(ptr)
      return parseFontList(text)
    })
    return this.#list
  }

  #download({ path, size }: ListedFont): Uint8Array {
    const module = this.getModule()
    const { heap } = this.pdfium
    const name = new TextEncoder().encode(path)
    return heap.withBlock(size + name.length, (ptr) => {
      heap.HEAPU8.fill(0, ptr, ptr + size).set(name, ptr + size)
      module.getExternalFontData?.(module, module.fileSystem)(ptr + size, name.length, ptr, 0, size, 0)
      return heap.HEAPU8.slice(ptr, ptr + size)
    })
  }
}
