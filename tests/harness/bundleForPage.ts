import { join } from 'node:path'
import { pagesConfig } from '@scripts/pagesConfig'
import { ROOT } from '@scripts/paths'
import { build } from 'vite'

/** One script, styles included, that makes the exports of a source file the page's global `name`. */
export async function bundleForPage(entry: string, name: string): Promise<string> {
  const result = await build({
    ...pagesConfig(),
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    define: { 'process.env.NODE_ENV': '"production"', 'import.meta.url': 'location.href' },
    build: { write: false, cssCodeSplit: true, lib: { entry: join(ROOT, entry), name, formats: ['iife'] } },
  })
  if (!Array.isArray(result)) throw new Error(`${entry} did not build into one script`)
  return result[0].output[0].code
}
