import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { expect, test } from 'vitest'
import { servePage } from './scheme'

const PAGES = [
  'index.html',
  'static/loading/index.html',
  'static/data/demo/info',
  'static/data/demo/pdf2',
  '引 擎.wasm',
]

/** Each file holds its own name; "secret" lies just above the pages. */
async function serve(path: string) {
  const pages = join(temporaryFolder(), 'renderer')
  for (const name of [...PAGES, '../secret', '../renderer-secret']) {
    mkdirSync(dirname(join(pages, name)), { recursive: true })
    writeFileSync(join(pages, name), name)
  }
  const answer = await servePage(pages, `tavrelle://.${path}`)
  return answer.ok ? [await answer.text(), answer.headers.get('content-type')] : answer.status
}

test.each([
  ['/', 'index.html', 'text/html'],
  ['/index?token=1#/list', 'index.html', 'text/html'],
  ['/../../index', 'index.html', 'text/html'],
  ['/static/loading', 'static/loading/index.html', 'text/html'],
  ['/static/data/demo/info', 'static/data/demo/info', 'application/json'],
  ['/static/data/demo/pdf2', 'static/data/demo/pdf2', 'application/pdf'],
  ['/%E5%BC%95%20%E6%93%8E.wasm', '引 擎.wasm', 'application/wasm'],
])('%s is served from %s as %s', async (path, file, type) => {
  expect(await serve(path)).toEqual([file, type])
})

test.each([
  ['/../secret', 404],
  ['/static/../../secret', 404],
  ['/%2e%2E/secret', 404],
  ['/%252e%252e/secret', 404],
  ['/../renderer-secret', 404],
  ['/static', 404],
  ['/..%2fsecret', 400],
  ['/..%5Csecret', 400],
  ['/..\\secret', 400],
  ['/index.html%00', 400],
  ['/%E5%BC', 400],
])('%s gives %i', async (path, status) => {
  expect(await serve(path)).toBe(status)
})
