import { defineConfig } from 'vitest/config'
import { browserProject, nodeProject } from './scripts/testProjects.ts'

const alone = { fileParallelism: false, testTimeout: 600_000 }
/**
 * Room, in MB, for what a measured run makes and drops. With less, Node moves that about in the middle of the run, and the
 * longer the more ran before.
 */
const execArgv = ['--max-semi-space-size=64']

// Benchmarks run one at a time, and each ratio is measured within one run.
export default defineConfig({
  test: {
    reporters: ['verbose'],
    projects: [
      nodeProject({
        ...alone,
        execArgv,
        name: 'node',
        include: ['**/*.bench.ts'],
        exclude: ['**/*.{browser,e2e}.bench.ts'],
      }),
      browserProject({ ...alone, name: 'browser', include: ['**/*.browser.bench.ts'], sequence: { groupOrder: 1 } }),
      nodeProject({
        ...alone,
        name: 'e2e',
        include: ['**/*.e2e.bench.ts'],
        globalSetup: ['tests/harness/buildForTests.ts'],
        sequence: { groupOrder: 2 },
      }),
    ],
  },
})
