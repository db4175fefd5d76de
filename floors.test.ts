/*
 * Runs the real dependency-cruiser with the project's own rules over a throwaway project. Each
 * sentence of the two lists becomes a file with a single import, and the files that the tool
 * reports must be exactly those of the first list.
 */
import { spawnSync } from 'node:child_process'
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { ROOT } from '@scripts/paths'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { expect, test } from 'vitest'

const VIEWER = 'renderer/static/pdf-document-viewer'

/**
 * These sentences are parsed: before " imports " stands the importing folder, after it the module
 * without its extension, and a leading "type " makes the import type-only.
 */
const FORBIDDEN = [
  `bridge imports main/x`,
  `main imports platform/desktop/x`,
  `platform/pdf-engine imports platform/service/x`,
  `platform/service/documents imports platform/service/compare/x`,
  `platform/service/calls imports platform/service/startService`,
  `platform/service/calls imports renderer/session/request/x`,
  `renderer/session/protocol imports renderer/session/request/x`,
  `renderer/base imports renderer/session/x`,
  `renderer/base imports type renderer/store/x`,
  `renderer/lists imports renderer/shell/x`,
  `renderer/lists imports ${VIEWER}/core/x`,
  `renderer/engine imports ${VIEWER}/index`,
  `${VIEWER} imports ${VIEWER}/extensions/x`,
  `${VIEWER}/core imports ${VIEWER}/annotations/x`,
  `${VIEWER}/core imports type renderer/base/x`,
]
const ALLOWED = [
  `main imports renderer/base/x`,
  `platform/service/calls imports type renderer/session/request/x`,
  `platform/service/calls imports renderer/session/protocol/x`,
  `renderer/lists imports renderer/upload/x`,
  `renderer/lists imports ${VIEWER}/index`,
  `renderer/shell imports renderer/lists/x`,
  `${VIEWER}/annotations imports ${VIEWER}/core/x`,
  `${VIEWER}/core imports type ${VIEWER}/annotations/x`,
]

test('the floors forbid what looks up or past a door, and nothing else', () => {
  const project = temporaryFolder()
  const write = (path: string, text: string) => {
    mkdirSync(dirname(join(project, path)), { recursive: true })
    writeFileSync(join(project, path), text)
  }
  // Gives the imports the alias that the rule "path aliases" demands. By a relative path,
  // `renderer/lists imports renderer/upload/x` would be reported although its floor allows it.
  write('tsconfig.json', '{ "compilerOptions": { "paths": { "@/*": ["./*"] } } }')
  const cases = [...FORBIDDEN, ...ALLOWED].map((text, index) => {
    const [folder, imported] = text.split(' imports ')
    const module = imported.replace('type ', '')
    // The index keeps cases of the same folder apart: the fifth sentence becomes
    // platform/service/calls/4.ts.
    const file = `${folder}/${index}.ts`
    write(`${module}.ts`, '')
    write(file, `import ${module === imported ? '' : 'type { X } from '}'@/${module}'`)
    return { text, file }
  })

  const tool = join(ROOT, 'node_modules/dependency-cruiser/bin/dependency-cruise.mjs')
  const options = ['--config', join(ROOT, 'floors.mjs'), '--output-type', 'json', '.']
  // The rules match paths from the project's root, such as ^renderer/, so the tool has to run
  // inside the throwaway project.
  const { stdout } = spawnSync(process.execPath, [tool, ...options], { cwd: project, encoding: 'utf8' })
  const found: { from: string }[] = JSON.parse(stdout).summary.violations
  const forbidden = cases.filter(({ file }) => found.some(({ from }) => from === file))
  // The cases keep their order, so this one comparison shows a missed import as well as one
  // reported wrongly.
  expect(forbidden.map(({ text }) => text)).toEqual(FORBIDDEN)
})
