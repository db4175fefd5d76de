import { defineConfig } from 'vitest/config'
import { browserProject, nodeProject } from './scripts/testProjects.ts'

// One project after the other: together they would starve each other's browsers.
export default defineConfig({
  test: {
    projects: [
      nodeProject({ name: 'node', include: ['**/*.test.ts'], exclude: ['**/*.{browser,e2e}.test.ts'] }),
      browserProject({
        name: 'browser',
        include: ['**/*.browser.test.ts'],
        maxWorkers: 4,
        sequence: { groupOrder: 1 },
      }),
      nodeProject({
        name: 'e2e',
        include: ['**/*.e2e.test.ts'],
        globalSetup: ['tests/harness/buildForTests.ts'],
        maxWorkers: 4,
        sequence: { groupOrder: 2 },
      }),
    ],
  },
})
