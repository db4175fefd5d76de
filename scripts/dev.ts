import { join } from 'node:path'
import { BASE_PATH } from '@platform/service/http/servePages.ts'
import { createServer } from 'vite'
import { buildIfStale } from './buildIfStale.ts'
import { buildSettings } from './buildSettings.ts'
import { readCommandLine } from './commandLine.ts'
import { pagesConfig } from './pagesConfig.ts'
import { ROOT } from './paths.ts'
import { runDesktopClient } from './runDesktopClient.ts'
import { serveSourcePages } from './serveSourcePages.ts'
import { startFromCommandLine } from './startFromCommandLine.ts'
import { versionInfo } from './versionInfo.ts'

const commandLine = readCommandLine()
/** With `--desktop` the pages are the desktop client's, which is started on them. */
const isDesktop = commandLine.desktop
const base = isDesktop ? '/' : BASE_PATH

function pageSettings() {
  // through the proxy, so that the documents which the viewers load themselves get the session's cookies
  return buildSettings(
    isDesktop ? { APP_IS_DESKTOP: 'true', APP_CLIENT_SERVER: new URL(BASE_PATH, address()).href } : {},
  )
}

function address(): string {
  const [local] = server.resolvedUrls?.local ?? []
  if (!local) throw new Error('The development server is not listening')
  return local
}

const target = process.env.APP_PROXY_TARGET ?? (await startFromCommandLine(commandLine)).url
const config = pagesConfig()
const server = await createServer({
  ...config,
  configFile: false,
  root: join(ROOT, 'renderer'),
  base,
  publicDir: false,
  cacheDir: join(ROOT, '.cache/dev'),
  plugins: [...config.plugins, versionInfo(buildSettings()), serveSourcePages(base, pageSettings)],
  server: {
    proxy: {
      '/crm/': { target: new URL(target).origin, changeOrigin: true },
      [`${BASE_PATH}api/`]: { target, changeOrigin: true, rewrite: (path) => path.slice(BASE_PATH.length) },
    },
  },
})
await server.listen()
server.printUrls()

if (isDesktop) {
  await buildIfStale()
  process.exit(await runDesktopClient(commandLine, address()))
}
