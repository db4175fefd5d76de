import { defineConfig } from 'vitest/config'
import type { Reporter } from 'vitest/node'
import { browserProject, nodeProject } from './scripts/testProjects.ts'

// A busy machine now and then loses a mouse press or a frame. What needed the second try is named.
const inBrowsers = { maxWorkers: 4, retry: 1 }
const nameRetried: Reporter = {
  onTestCaseResult(test) {
    if (test.diagnostic()?.flaky)
      console.warn(`Passed only at the second try: ${test.module.moduleId} > ${test.fullName}`)
  },
}

// One project after the other: together they would starve each other's browsers.
export default defineConfig({
  test: {
    reporters: ['default', nameRetried],
    projects: [
      nodeProject({ name: 'node', include: ['**/*.test.ts'], exclude: ['**/*.{browser,e2e}.test.ts'] }),
      browserProject({
        name: 'browser',
        include: ['**/*.browser.test.ts'],
        ...inBrowsers,
        sequence: { groupOrder: 1 },
      }),
      nodeProject({
        name: 'e2e',
        include: ['**/*.e2e.test.ts'],
        globalSetup: ['tests/harness/buildForTests.ts'],
        ...inBrowsers,
        sequence: { groupOrder: 2 },
      }),
    ],
  },
})
