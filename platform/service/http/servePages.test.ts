import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { serveHttp } from '@tests/harness/serveHttp'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import express from 'express'
import { expect, test } from 'vitest'
import { BASE_PATH, servePages } from './servePages'

test('only files that are named after their content are kept without asking again', async () => {
  const pagesDir = temporaryFolder()
  const [hashed, ...others] = ['assets/index-D4kq9.js', 'index.html', 'build-settings.js', 'static/assets/tormel.wasm']
  for (const path of [hashed, ...others]) {
    mkdirSync(dirname(join(pagesDir, path)), { recursive: true })
    writeFileSync(join(pagesDir, path), '')
  }
  const origin = await serveHttp(express().use(servePages(pagesDir)))
  const cachingOf = async (path: string) =>
    (await fetch(new URL(BASE_PATH + path, origin))).headers.get('cache-control')
  expect(await cachingOf(hashed)).toBe('public, max-age=31536000, immutable')
  expect(await Promise.all(others.map(cachingOf))).toEqual(others.map(() => 'public, max-age=0'))
})
