import { createAnnotationOperations } from './annotations/createAnnotationOperations'
import { createBookmarkOperations } from './documents/createBookmarkOperations'
import { createDocumentInfoOperations } from './documents/createDocumentInfoOperations'
import { createDocumentOperations } from './documents/createDocumentOperations'
import { createPageOperations } from './documents/createPageOperations'
import { FileAccess } from './documents/FileAccess'
import { LazyFileSystem } from './documents/LazyFileSystem'
import { OpenPages } from './documents/OpenPages'
import { createDrawOperations } from './drawing/createDrawOperations'
import { LayeredCopies } from './drawing/LayeredCopies'
import { ERROR_CODES } from './EngineBindings'
import type { EngineModule, EngineModuleOptions } from './EngineModule'
import { ExternalFonts } from './fonts/ExternalFonts'
import { HandleTable } from './HandleTable'
import { createLayoutOperations } from './layout/createLayoutOperations'
import { startPdfium } from './Pdfium'
import { createTextOperations, type OpenText } from './text/createTextOperations'
import { createWordOperations } from './text/createWordOperations'
import type { WordDictionary } from './text/WordDictionary'

/** Starts one engine with a memory of its own: PDFium and our text layout behind one binding table. */
export async function createEngineModule(options: EngineModuleOptions): Promise<EngineModule> {
  const pdfium = await startPdfium(options)
  const fileSystem = new LazyFileSystem()
  const files = new FileAccess(pdfium)
  const pages = new OpenPages(pdfium, files)
  const fonts = new ExternalFonts(pdfium, () => module)
  const layeredCopies = new LayeredCopies(pdfium, files)
  const texts = new HandleTable<OpenText>('layout text page')
  const dictionaries = new HandleTable<WordDictionary>('word dictionary')

  const module: EngineModule = Object.assign(pdfium.heap, options, {
    fileSystem,
    createLazyFile: (folder: string, name: string, url: string) => fileSystem.add(folder, name, url),
    getFontList: (lengthCell: number) => pdfium.heap.giveText(fonts.names().join('\n'), lengthCell),
    FPDF: {
      ...ERROR_CODES,
      textSegment: undefined,
      ...createDocumentOperations(pdfium, files, fileSystem, layeredCopies, (...range) =>
        module.setRangeData?.(...range),
      ),
      ...createDocumentInfoOperations(pdfium, files),
      ...createBookmarkOperations(pdfium, files, pages),
      ...createAnnotationOperations(pdfium, pages),
      ...createPageOperations(pdfium, pages),
      ...createDrawOperations(pdfium, files, pages, layeredCopies),
      ...createLayoutOperations(pdfium, pages, texts),
      ...createTextOperations(pdfium.heap, texts, dictionaries),
      ...createWordOperations(pdfium.heap, dictionaries),
    },
  })
  fonts.install()
  return module
}
