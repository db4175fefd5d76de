import { readFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { build } from 'esbuild'

let pageElectron: Promise<string> | undefined

async function bundlePageElectron(): Promise<string> {
  const entry = fileURLToPath(new URL('createPageElectron.ts', import.meta.url))
  const { outputFiles } = await build({ entryPoints: [entry], bundle: true, write: false, globalName: 'layer' })
  return outputFiles.map(({ text }) => text).join('')
}

/** A preload file with what Electron's sandbox gives it, as one script that leaves no name behind in the page. */
export async function preloadScript(file: string, argv: string[]): Promise<string> {
  pageElectron ??= bundlePageElectron()
  return `(() => {
    ${await pageElectron}
    const electron = layer.createPageElectron()
    ;((require, process, exports) => {
      ${await readFile(file, 'utf8')}
    })(() => electron, { argv: ${JSON.stringify(argv)} }, {})
  })()`
}
