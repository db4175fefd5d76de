import { playwright } from '@vitest/browser-playwright'
import type { TestProjectInlineConfiguration, TestUserConfig } from 'vitest/config'
import { DEFAULT_SETTINGS } from './buildSettings.ts'
import { launchOptions } from './launchChromium.ts'
import { pagesConfig } from './pagesConfig.ts'
import { serveSourcePages } from './serveSourcePages.ts'

// Without a locale, as in most containers, Chromium takes no file with a Chinese name. It also settles how numbers look.
process.env.LC_ALL = 'C.UTF-8'

const EXCLUDED = ['**/node_modules/**', '.cache/**', 'dist_client/**']

/** Libraries of many files or in CommonJS. Any other is served to the browser tests as it is. */
const PREBUNDLED = [
  'vue',
  'vue-router',
  'vuex',
  'element-plus',
  '@element-plus/icons-vue',
  'dayjs',
  'lodash-es',
  'axios',
  'pdf-lib',
  '@vue/test-utils',
]

/** A Vitest project that runs in Node. */
export function nodeProject(test: TestUserConfig): TestProjectInlineConfiguration {
  return {
    ...pagesConfig(),
    test: {
      provide: { buildSettings: DEFAULT_SETTINGS },
      setupFiles: ['tests/harness/resetBuildSettings.ts'],
      // a package of 640 files, which each test file would load anew
      deps: { optimizer: { ssr: { enabled: true, include: ['lodash-es'] } } },
      // only there to end a test that hangs: a busy machine takes five times as long as an idle one
      testTimeout: 180_000,
      hookTimeout: 60_000,
      expect: { poll: { timeout: 15_000 } },
      ...test,
      globalSetup: ['tests/harness/bundleJobWorker.ts', ...[test.globalSetup ?? []].flat()],
      exclude: [...EXCLUDED, ...(test.exclude ?? [])],
    },
  }
}

/** A Vitest project that runs in Chromium, with the viewer's resources served as beside the built pages. */
export function browserProject(test: TestUserConfig): TestProjectInlineConfiguration {
  const config = pagesConfig()
  const browser = {
    enabled: true,
    headless: true,
    screenshotFailures: false,
    viewport: { width: 1280, height: 800 },
    provider: playwright({ launchOptions: launchOptions() }),
    instances: [{ browser: 'chromium' as const }],
  }
  return {
    ...nodeProject({ ...test, browser }),
    plugins: [...config.plugins, serveSourcePages()],
    // A library that Vite discovers in the middle of a run reloads the page under the running tests.
    optimizeDeps: { noDiscovery: true, include: PREBUNDLED },
  }
}
