import { type GlobalAppOptions, OptionKind } from '../GlobalAppOptions'
import type { DocumentParameters } from '../library/DocumentParameters'

/** A document's address or its bytes; `originalUrl` gives the name under which it is shown and saved. */
export type DocumentFile = string | Uint8Array | DescribedFile

interface DescribedFile {
  url?: string
  data?: Uint8Array
  originalUrl?: string
}

export function describeFile(file: DocumentFile): DescribedFile {
  if (typeof file === 'string') return { url: file }
  return file instanceof Uint8Array ? { data: file } : file
}

/** Further loading parameters. Keys that the library does not know reach the `getDocument` hook too. */
export type OpenArguments = Partial<DocumentParameters> & Record<string, unknown>

/** The library's assets lie beside the folder of its worker script. Empty for a script without a folder. */
export function findAssetsUrl(workerSrc: string): string {
  if (!workerSrc || /^(blob|data):/.test(workerSrc)) return ''
  return new URL('../assets/', new URL(workerSrc, location.href)).href
}

/** The options that concern loading, then the source, then the caller's arguments over both. */
export function buildLoadingParameters(
  options: GlobalAppOptions,
  assetsUrl: string,
  file: DocumentFile,
  args: OpenArguments = {},
): DocumentParameters {
  const { url, data } = describeFile(file)
  const asset = (folder: string) => (assetsUrl ? `${assetsUrl}${folder}/` : undefined)
  return {
    ...options.getAll(OptionKind.API),
    workerSrc: options.get('workerSrc'),
    cMapUrl: options.get('cMapUrl') || asset('cmaps'),
    standardFontDataUrl: options.get('standardFontDataUrl') || asset('standard_fonts'),
    wasmUrl: asset('wasm'),
    iccUrl: asset('iccs'),
    ...(data ? { data } : { url }),
    ...args,
  }
}
