import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { expect, test, vi } from 'vitest'
import { compileScript, parse, registerTS } from 'vue/compiler-sfc'
import { copy } from './copy.ts'
import { copyRecursiveSync } from './copyRecursiveSync.ts'
import { CopyViewerResource, copyViewerResource } from './index.ts'

vi.mock('./copy.ts')

test('a tree arrives with its structure, overwrites its own files and leaves others', () => {
  const [source, target] = [temporaryFolder(), temporaryFolder()]
  mkdirSync(join(source, 'a/b'), { recursive: true })
  writeFileSync(join(source, 'a/b/deep'), 'deep')
  writeFileSync(join(source, 'both'), 'new')
  writeFileSync(join(target, 'both'), 'old')
  writeFileSync(join(target, 'other'), 'kept')

  copyRecursiveSync(source, target)

  const read = (name: string) => readFileSync(join(target, name), 'utf8')
  expect(['a/b/deep', 'both', 'other'].map(read)).toEqual(['deep', 'new', 'kept'])
  expect(() => copyRecursiveSync(join(source, 'missing'), target)).toThrow(/ENOENT/)
})

test('the build-start adapter copies once per process, the compilation adapter every time', async () => {
  await copyViewerResource().buildStart()
  await copyViewerResource({ dest: 'again' }).buildStart()
  const tap = (_name: string, compile: () => void) => [compile(), compile()]
  new CopyViewerResource().apply({ hooks: { compilation: { tap } } })

  expect(vi.mocked(copy).mock.calls).toEqual([['public'], ['static'], ['static']])
})

test("a host's Vue plugin compiles the viewer's components without TypeScript", () => {
  registerTS(() => {
    throw new Error('TypeScript is needed')
  })
  const components = import.meta.glob<string>('../**/*.vue', { query: '?raw', import: 'default', eager: true })
  expect(Object.keys(components)).not.toEqual([])
  for (const [filename, source] of Object.entries(components)) {
    compileScript(parse(source, { filename }).descriptor, { id: filename })
  }
})
