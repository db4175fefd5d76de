import { createReadStream, statSync } from 'node:fs'
import { extname, join } from 'node:path'
import type { Connect, Plugin } from 'vite'
import { BUILT_VIEWER } from '../renderer/static/pdf-document-viewer/plugin/copy.ts'
import { buildSettings, SETTINGS_FILE, settingsScript } from './buildSettings.ts'
import { buildEngineWorker, buildViewerResources } from './buildViewerResources.ts'
import { ROOT } from './paths.ts'

const TYPES: Record<string, string> = { '.js': 'text/javascript', '.wasm': 'application/wasm' }

/** Answered with the index page, whose relative addresses then need to be told their base. */
const SHARE_LINK = /\/s\/\w+(?:\?|$)/

function serveFolder(folder: string): Connect.NextHandleFunction {
  return (request, response, next) => {
    const file = join(folder, new URL(request.url ?? '/', 'http://localhost').pathname)
    const stats = statSync(file, { throwIfNoEntry: false })
    if (!stats?.isFile()) return next()
    response.setHeader('Content-Type', TYPES[extname(file)] ?? 'application/octet-stream')
    response.setHeader('Content-Length', stats.size)
    // lets pages that share memory between threads start these workers
    response.setHeader('Cross-Origin-Embedder-Policy', 'require-corp')
    createReadStream(file).pipe(response)
  }
}

/** Gives the development server and the browser tests the files that a build would put beside the pages. */
export function serveSourcePages(base = '/', settings = () => buildSettings()): Plugin {
  return {
    name: 'serve-source-pages',
    transformIndexHtml: (html, { originalUrl = '' }) =>
      SHARE_LINK.test(originalUrl) ? html.replace('<head>', `<head><base href="${base}">`) : html,
    async configureServer({ middlewares }) {
      await buildViewerResources()
      middlewares.use((request, _response, next) => {
        if (SHARE_LINK.test(request.url ?? '')) request.url = base
        next()
      })
      // The engine's worker is a bundle, which a reload of the page brings up to date with its sources.
      middlewares.use(`${base}static/pdf-document-viewer/worker/tormel.worker.js`, (_request, _response, next) => {
        buildEngineWorker().then(() => next(), next)
      })
      middlewares.use(`${base}static/pdf-document-viewer`, serveFolder(BUILT_VIEWER))
      middlewares.use(`${base}static/data`, serveFolder(join(ROOT, 'renderer/static/data')))
      middlewares.use(base + SETTINGS_FILE, (_request, response) => {
        response.setHeader('Content-Type', TYPES['.js'])
        response.end(settingsScript(settings()))
      })
    },
  }
}
