import { readFile } from 'node:fs/promises'
import { basename, extname, join } from 'node:path'
import express, { type Response, Router } from 'express'

export const BASE_PATH = '/tavrelle/'

/** The loading page and the demo's files have no extension to tell their type by. */
function typeOfBareFile(name: string): string {
  if (name.startsWith('pdf')) return 'application/pdf'
  return /^(info|data|syllabus\d)$/.test(name) ? 'application/json' : 'text/html'
}

function setHeaders(response: Response, path: string) {
  if (!extname(path)) response.setHeader('Content-Type', typeOfBareFile(basename(path)))
}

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
    .use(BASE_PATH, express.static(pagesDir, { extensions: ['html'], setHeaders }))
}
