import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { resolvePageFile } from '@main/scheme'
import { Router } from 'express'

export const BASE_PATH = '/tavrelle/'

/** Where the viewer's fonts are. Customer editions ask their own server for some, under "pdfonts", and get these. */
const FONTS = '/static/pdf-document-viewer/assets/fonts/'

/** The build's folder of files that are named after their content, so that a page never has to ask for one again. */
const HASHED = 'assets'

/** Serves the browser client's built pages, and its index page under share links as well. */
export function servePages(pagesDir: string): Router {
  return Router()
    .use((_request, response, next) => {
      // with these two the viewer and its worker may share memory
      response.set({ 'Cross-Origin-Opener-Policy': 'same-origin', 'Cross-Origin-Embedder-Policy': 'require-corp' })
      next()
    })
    .get('/', (_request, response) => response.redirect(BASE_PATH))
    .get(['/s/:key', `${BASE_PATH}s/:key`], async (_request, response) => {
      const page = await readFile(join(pagesDir, 'index.html'), 'utf8')
      response.send(page.replace('<head>', `<head><base href="${BASE_PATH}">`))
    })
    .use(BASE_PATH, ({ path, originalUrl }, response) => {
      // the pages' addresses are relative to the closing slash
      if (!originalUrl.startsWith(BASE_PATH)) return response.redirect(BASE_PATH)
      const page = resolvePageFile(pagesDir, path.replace(/^\/pdfonts\//, FONTS))
      if (!page || !existsSync(page.file)) return void response.sendStatus(404)
      const isHashed = dirname(page.file) === join(pagesDir, HASHED)
      const caching = isHashed ? { maxAge: '1y', immutable: true } : {}
      response.setHeader('Content-Type', page.type).sendFile(page.file, { dotfiles: 'allow', ...caching })
    })
}
