import vue from '@vitejs/plugin-vue'
import type { UserConfig } from 'vite'
import { alias } from './paths.ts'

/** What the build, the development server and the tests have in common. */
export function pagesConfig() {
  return {
    plugins: [vue()],
    resolve: { alias },
    // else the bundler applies the one of a monorepo that the project lies in
    css: { postcss: {} },
  } satisfies UserConfig
}
