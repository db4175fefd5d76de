import { join } from 'node:path'
import { startFromCommandLine } from '@platform/service/startFromCommandLine.ts'
import { buildIfStale } from './buildIfStale.ts'
import { DIST } from './paths.ts'

await buildIfStale()
const service = await startFromCommandLine(join(DIST, 'web'))
console.log(`Tavrelle is running. Open ${service.url}`)
