import { buildClient } from './buildClient.ts'
import { buildIfStale } from './buildIfStale.ts'
import { DIST } from './paths.ts'

await (process.argv.includes('--if-stale') ? buildIfStale() : buildClient(DIST))
