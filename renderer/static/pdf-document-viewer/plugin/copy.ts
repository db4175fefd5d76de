import { join, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import { copyRecursiveSync } from './copyRecursiveSync.ts'

/** The viewer package's built output, which holds `assets` and `worker`. */
export const BUILT_VIEWER = fileURLToPath(new URL('../dist', import.meta.url))

/** Copies what the viewer loads at run time into `dest` (relative to the working directory). */
export async function copy(dest: string): Promise<void> {
  for (const folder of ['assets', 'worker']) {
    const source = join(BUILT_VIEWER, folder)
    const target = resolve(dest, 'pdf-document-viewer', folder)
    copyRecursiveSync(source, target)
    console.log(`copied ${source} to ${target}`)
  }
  console.log('copy done')
  console.log(`the resources of 'pdf-image-viewer' are found in ${dest}`)
}
