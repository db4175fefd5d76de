import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { ROOT } from '@scripts/paths'
import { build } from 'esbuild'
import type { TestProject } from 'vitest/node'

/** Hundreds of tests start a service, and its worker takes seconds to load from the sources. So it is bundled once per run. */
export default async function bundleJobWorker(project: TestProject) {
  const cache = join(ROOT, '.cache')
  mkdirSync(cache, { recursive: true })
  const outdir = mkdtempSync(join(cache, 'worker-'))
  const { dependencies, devDependencies } = JSON.parse(readFileSync(join(ROOT, 'package.json'), 'utf8'))
  await build({
    entryPoints: [join(ROOT, 'platform/service/queue/worker.ts')],
    outdir,
    bundle: true,
    splitting: true,
    platform: 'node',
    format: 'esm',
    // this one has 640 files
    external: Object.keys({ ...dependencies, ...devDependencies }).filter((name) => name !== 'lodash-es'),
  })
  project.provide('workerBundle', join(outdir, 'worker.js'))
  return () => rmSync(outdir, { recursive: true, force: true })
}
