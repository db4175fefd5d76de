import { cpSync, mkdirSync, renameSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { build } from 'vite'
import { BUILT_VIEWER } from '../renderer/static/pdf-document-viewer/plugin/copy.ts'
import { buildEngineAssets } from './buildEngineAssets.ts'
import { isStale } from './isStale.ts'
import { alias, ROOT, VIEWER } from './paths.ts'

/** What the viewer loads at run time straight out of a package: place in the built viewer, source. */
const PACKAGED = {
  'assets/tormel.wasm': '@embedpdf/pdfium/dist/pdfium.wasm',
  'assets/cmaps': 'pdfjs-dist/cmaps',
  'assets/standard_fonts': 'pdfjs-dist/standard_fonts',
  'assets/wasm': 'pdfjs-dist/wasm',
  'assets/iccs': 'pdfjs-dist/iccs',
  'worker/pdf.worker.js': 'pdfjs-dist/legacy/build/pdf.worker.min.mjs',
  'worker/pdf.sandbox.js': 'pdfjs-dist/legacy/build/pdf.sandbox.min.mjs',
}

const WORKER_SOURCES = ['platform/pdf-engine', 'renderer/engine', 'package-lock.json']
  .map((path) => join(ROOT, path))
  .concat(join(VIEWER, 'worker'))

function copyIfStale(source: string, place: string) {
  const target = join(BUILT_VIEWER, place)
  if (!isStale(target, [source])) return
  mkdirSync(dirname(target), { recursive: true })
  cpSync(source, target, { recursive: true })
}

export async function buildEngineWorker(): Promise<void> {
  const target = join(BUILT_VIEWER, 'worker/tormel.worker.js')
  const entry = join(VIEWER, 'worker/index.ts')
  if (!isStale(target, WORKER_SOURCES)) return
  // Not library mode, which would inline the engine module's 5 MB into the script.
  const result = await build({
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    resolve: { alias },
    define: { 'import.meta.url': 'self.location.href' },
    build: { write: false, modulePreload: false, rolldownOptions: { input: entry, output: { format: 'iife' } } },
  })
  if (!('output' in result)) throw new Error('The engine worker did not build into one script')
  // A running development server must never hand out half a script.
  const draft = `${target}.${process.pid}`
  writeFileSync(draft, result.output[0].code)
  renameSync(draft, target)
}

/** Brings the viewer package's built `assets` and `worker` folders up to date. */
export async function buildViewerResources(): Promise<void> {
  for (const [place, source] of Object.entries(PACKAGED)) copyIfStale(join(ROOT, 'node_modules', source), place)
  buildEngineAssets(join(BUILT_VIEWER, 'assets'))
  await buildEngineWorker()
}
