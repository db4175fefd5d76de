import { defineConfig } from 'vitest/config'
import { browserProject, nodeProject } from './scripts/testProjects.ts'

// A busy machine now and then loses a mouse press or a frame. The report names the tests that needed a second try.
const inBrowsers = { maxWorkers: 4, retry: 1 }

// One project after the other: together they would starve each other's browsers.
export default defineConfig({
  test: {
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
