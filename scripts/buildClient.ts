import { cpSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { build, type Plugin } from 'vite'
import type { BuildSettings } from '../renderer/base/env.ts'
import { copyViewerResource } from '../renderer/static/pdf-document-viewer/plugin/index.ts'
import { buildSettings, SETTINGS_FILE, settingsScript } from './buildSettings.ts'
import { buildViewerResources } from './buildViewerResources.ts'
import { pagesConfig } from './pagesConfig.ts'
import { alias, ROOT } from './paths.ts'
import { versionInfo } from './versionInfo.ts'

/** Files below `renderer/` that ship as they are. */
const SHIPPED = ['favicon.ico', 'static/loading', 'static/data']

/** Where the licence texts of what a build bundles are written, in its folder. */
const LICENSES = 'licenses/packages.md'

/** Licence texts that the bundler does not find: of what is compiled into a package, or only copied from one. */
const FURTHER_LICENSES = {
  'licenses/pdfium.txt': '@embedpdf/pdfium/LICENSE.pdfium',
  'licenses/pdfjs-dist.txt': 'pdfjs-dist/LICENSE',
}

/** The engine is always told where its module file is. The package's own address for it would bundle a second copy. */
const withoutSecondEngine: Plugin = {
  name: 'without-second-engine',
  enforce: 'pre',
  transform: {
    filter: { id: /@embedpdf\/pdfium/ },
    handler: (code) => code.replace("new URL('pdfium.wasm', import.meta.url).href", "'pdfium.wasm'"),
  },
}

async function buildPages(outDir: string, settings: BuildSettings) {
  const config = pagesConfig()
  await buildViewerResources()
  await build({
    ...config,
    configFile: false,
    logLevel: 'warn',
    root: join(ROOT, 'renderer'),
    base: './',
    publicDir: false,
    plugins: [
      ...config.plugins,
      withoutSecondEngine,
      versionInfo(settings),
      copyViewerResource({ dest: join(outDir, 'static') }),
    ],
    build: {
      outDir,
      emptyOutDir: false,
      chunkSizeWarningLimit: 1500,
      reportCompressedSize: false,
      license: { fileName: LICENSES },
      // the archive reader imports it in Node only
      rolldownOptions: { external: ['node:worker_threads'] },
    },
  })
  for (const path of SHIPPED) cpSync(join(ROOT, 'renderer', path), join(outDir, path), { recursive: true })
  for (const [place, source] of Object.entries(FURTHER_LICENSES))
    cpSync(join(ROOT, 'node_modules', source), join(outDir, place))
}

async function buildScript(folder: 'main' | 'bridge', dist: string) {
  // a sandboxed page can only load its bridge script as CommonJS
  const output =
    folder === 'main'
      ? ({ format: 'es', entryFileNames: 'index.js' } as const)
      : ({ format: 'cjs', entryFileNames: 'index.cjs' } as const)
  const entry = join(ROOT, folder, 'index.ts')
  await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    resolve: { alias },
    ssr: { noExternal: true, external: ['electron'] },
    build: {
      ssr: entry,
      outDir: join(dist, folder),
      target: 'node20',
      license: folder === 'main' && { fileName: LICENSES },
      rolldownOptions: { output },
    },
  })
}

/**
 * Builds everything into `dist`: `main` and `bridge`, the desktop client's pages in `renderer` and the browser's in
 * `web`. The two sets of pages differ in their settings file only.
 */
export async function buildClient(dist: string): Promise<void> {
  const desktop = buildSettings({ APP_IS_DESKTOP: 'true' })
  rmSync(dist, { recursive: true, force: true })
  await Promise.all([
    buildPages(join(dist, 'renderer'), desktop),
    buildScript('main', dist),
    buildScript('bridge', dist),
  ])
  cpSync(join(dist, 'renderer'), join(dist, 'web'), { recursive: true })
  writeFileSync(join(dist, 'renderer', SETTINGS_FILE), settingsScript(desktop))
  writeFileSync(join(dist, 'web', SETTINGS_FILE), settingsScript(buildSettings()))
}
