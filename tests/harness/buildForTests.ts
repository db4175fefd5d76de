import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { buildClient } from '@scripts/buildClient'
import { ROOT } from '@scripts/paths'
import type { TestProject } from 'vitest/node'

/** Builds the client once per run, into a folder of its own, so that a running `npm start` keeps its pages. */
export default async function buildForTests(project: TestProject) {
  const cache = join(ROOT, '.cache')
  mkdirSync(cache, { recursive: true })
  const dist = mkdtempSync(join(cache, 'dist-'))
  // Vitest sets "test", which would build the libraries' development variants
  const mode = process.env.NODE_ENV
  process.env.NODE_ENV = 'production'
  await buildClient(dist)
  process.env.NODE_ENV = mode
  project.provide('dist', dist)
  return () => rmSync(dist, { recursive: true, force: true })
}
