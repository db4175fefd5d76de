import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { expect, test } from 'vitest'
import { chooseDesktopRuntime } from './chooseDesktopRuntime.ts'

const install = (program: string) =>
  `fs.mkdirSync('dist'); fs.writeFileSync('dist/program', '${program}', { mode: 0o755 }); fs.writeFileSync('path.txt', 'program')`
const INSTALLS = install('#!/bin/true')

/** A package whose installer notes each run, and then does as told. */
function playPackage(script: string, timeLimit = 30_000) {
  const folder = temporaryFolder()
  const head = "const fs = require('fs'); process.chdir(__dirname); fs.appendFileSync('runs', 'x')"
  writeFileSync(join(folder, 'install.js'), `${head}; ${script}`)
  return {
    runs: () => (existsSync(join(folder, 'runs')) ? readFileSync(join(folder, 'runs')).length : 0),
    start(chromium = false) {
      const lines: string[] = []
      const { command } = chooseDesktopRuntime({ folder, timeLimit, chromium, say: (line) => lines.push(line) })
      return { runsElectron: command === join(folder, 'dist/program'), said: lines.at(-1) }
    },
  }
}

test.each([
  { installer: 'succeeds', script: INSTALLS, runsElectron: true, said: /^Running on Electron/ },
  {
    installer: 'fails',
    script: 'process.exit(1)',
    runsElectron: false,
    said: /Chromium.*failed.*npx install-electron/,
  },
  { installer: 'ends without a binary', script: '', runsElectron: false, said: /Chromium.*failed/ },
  {
    installer: 'hangs',
    script: 'setInterval(() => {}, 1000)',
    limit: 3000,
    runsElectron: false,
    said: /Chromium.*too long/,
  },
])('an installer that $installer is run once', ({ script, limit, runsElectron, said }) => {
  const { start, runs } = playPackage(script, limit)
  const expected = { runsElectron, said: expect.stringMatching(said) }
  expect([start(), start(), runs()]).toEqual([expected, expected, 1])
})

// elsewhere Electron is not tried first
test.runIf(process.platform === 'linux')('a binary that does not start is left alone', () => {
  const { runsElectron, said } = playPackage(install('#!/bin/false')).start()
  expect([runsElectron, said]).toEqual([false, expect.stringMatching(/Chromium.*does not start/)])
})

test('--chromium skips the download', () => {
  const { start, runs } = playPackage(INSTALLS)
  expect([start(true).runsElectron, runs()]).toEqual([false, 0])
})
