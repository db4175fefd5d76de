import { join } from 'node:path'
import { BASE_PATH } from '@platform/service/http/servePages.ts'
import { startFromCommandLine } from '@platform/service/startFromCommandLine.ts'
import { createServer } from 'vite'
import { buildSettings } from './buildSettings.ts'
import { pagesConfig } from './pagesConfig.ts'
import { ROOT } from './paths.ts'
import { serveSourcePages } from './serveSourcePages.ts'
import { versionInfo } from './versionInfo.ts'

const target = process.env.APP_PROXY_TARGET ?? (await startFromCommandLine()).url
const config = pagesConfig()
const server = await createServer({
  ...config,
  configFile: false,
  root: join(ROOT, 'renderer'),
  base: BASE_PATH,
  publicDir: false,
  cacheDir: join(ROOT, '.cache/dev'),
  plugins: [...config.plugins, versionInfo(buildSettings()), serveSourcePages(BASE_PATH)],
  server: {
    proxy: {
      '/crm/': { target: new URL(target).origin, changeOrigin: true },
      [`${BASE_PATH}api/`]: { target, changeOrigin: true, rewrite: (path) => path.slice(BASE_PATH.length) },
    },
  },
})
await server.listen()
server.printUrls()
