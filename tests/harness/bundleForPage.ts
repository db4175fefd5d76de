import { join } from 'node:path'
import { pagesConfig } from '@scripts/pagesConfig'
import { ROOT } from '@scripts/paths'
import { build } from 'vite'

/** An ES module with its styles. `name` is the global under which a page gets its exports. */
export interface PageModule {
  name: string
  code: string
  css: string
}

/** One script, styles included, that makes the exports of a source file the page's global `name`. */
export async function bundleForPage(entry: string, name: string): Promise<string> {
  const [script] = await bundle(entry, name, 'iife')
  return script.code
}

/** Bundles a source that awaits at its top level, which only a module can. */
export async function bundleModuleForPage(entry: string, name: string): Promise<PageModule> {
  const [script, ...others] = await bundle(entry, name, 'es')
  const css = others.flatMap((file) => (file.type === 'asset' && file.fileName.endsWith('.css') ? file.source : []))
  return { name, code: script.code, css: css.join('\n') }
}

async function bundle(entry: string, name: string, format: 'iife' | 'es') {
  const result = await build({
    ...pagesConfig(),
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    define: { 'process.env.NODE_ENV': '"production"', 'import.meta.url': 'location.href' },
    build: {
      write: false,
      cssCodeSplit: true,
      lib: { entry: join(ROOT, entry), name, formats: [format] },
      rolldownOptions: { output: { codeSplitting: false } },
    },
  })
  if (!Array.isArray(result)) throw new Error(`${entry} did not build into one script`)
  return result[0].output
}
