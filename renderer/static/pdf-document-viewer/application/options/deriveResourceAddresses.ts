import { resolveResourceUrl } from '@viewer/core/viewerUtils'
import type { ResourceLocation } from './ViewerAppOptions'

/** The addresses of the viewer's files, named as the options that hold them. */
export function deriveResourceAddresses(given: string | ResourceLocation) {
  const { resourcePath, resolveResourcePath: resolve } = toResourceLocation(given)
  // The page's root, not `location.origin`: a private scheme's origin can be the text "null".
  const base = new URL(resourcePath, new URL('/', location.href)).href
  const engineFile = (path: string) => (resolve ? resolve(path) : resolveResourceUrl(path, base))
  const libraryFile = (path: string) => (resolve ?? resolveResourceUrl)(path, base)
  return {
    engine: {
      wasmPath: engineFile('assets/tormel.wasm'),
      TormelWorkerSrc: engineFile('worker/tormel.worker.js'),
      wordsFileSrc: engineFile('assets/words.txt'),
    },
    locale: resolveResourceUrl('assets/pdfjs/locale/locale.properties', base),
    library: {
      workerSrc: libraryFile('worker/pdf.worker.js'),
      sandboxBundleSrc: libraryFile('worker/pdf.sandbox.js'),
    },
  }
}

function toResourceLocation(given: string | ResourceLocation): ResourceLocation {
  if (typeof given === 'string') return { resourcePath: given.endsWith('/') ? given : `${given}/` }
  if (typeof given.resourcePath === 'string') return given
  console.error('Wrong resourcePath option type, must be string or function.')
  return { resourcePath: '/' }
}
