import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const ROOT = fileURLToPath(new URL('..', import.meta.url))
export const DIST = join(ROOT, 'dist_client')
export const VIEWER = join(ROOT, 'renderer/static/pdf-document-viewer')

/** The bundler's view of the `paths` of tsconfig.json. */
export const alias = {
  '@': join(ROOT, 'renderer'),
  '@viewer': VIEWER,
  '@engine': join(ROOT, 'renderer/engine'),
  '@platform': join(ROOT, 'platform'),
  '@main': join(ROOT, 'main'),
  '@bridge': join(ROOT, 'bridge'),
  '@tests': join(ROOT, 'tests'),
  '@scripts': join(ROOT, 'scripts'),
}
