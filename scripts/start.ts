import { join } from 'node:path'
import { startFromCommandLine } from '@platform/service/startFromCommandLine.ts'
import { buildIfStale } from './buildIfStale.ts'
import { readCommandLine } from './commandLine.ts'
import { DIST } from './paths.ts'

const commandLine = readCommandLine()
await buildIfStale()
const service = await startFromCommandLine(commandLine, join(DIST, 'web'))
console.log(`Tavrelle is running. Open ${service.url}`)
