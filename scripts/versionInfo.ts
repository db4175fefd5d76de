import { execFileSync } from 'node:child_process'
import type { Plugin } from 'vite'
import type { BuildSettings } from '../renderer/base/env.ts'
import { ROOT } from './paths.ts'

function git(...args: string[]): string {
  try {
    return execFileSync('git', args, { cwd: ROOT, encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }).trim()
  } catch {
    return '' // built from an archive of the sources
  }
}

const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

/** Fills the index page's `{{NAME}}` places and writes `v.json`, by which an open page learns of a newer build. */
export function versionInfo(settings: BuildSettings): Plugin {
  const gitCommit = git('rev-parse', 'HEAD')
  const versionFile = JSON.stringify({ gitCommit })
  const values: Record<string, string | undefined> = {
    ...settings,
    GIT_BRANCH: git('rev-parse', '--abbrev-ref', 'HEAD'),
    GIT_VERSION: gitCommit.slice(0, 8),
    GIT_COMMIT: gitCommit,
  }
  return {
    name: 'version-info',
    transformIndexHtml: (html) => html.replace(/\{\{(\w+)\}\}/g, (_place, name) => escapeHtml(values[name] ?? '')),
    configureServer({ config, middlewares }) {
      middlewares.use(`${config.base}v.json`, (_request, response) => response.end(versionFile))
    },
    generateBundle() {
      this.emitFile({ type: 'asset', fileName: 'v.json', source: versionFile })
    },
  }
}
