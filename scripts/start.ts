import { join } from 'node:path'
import { startFromCommandLine } from '@platform/service/startFromCommandLine.ts'
import { buildIfStale } from './buildIfStale.ts'
import { buildSettings } from './buildSettings.ts'
import { readCommandLine } from './commandLine.ts'
import { DIST } from './paths.ts'

const commandLine = readCommandLine()
await buildIfStale()
const service = await startFromCommandLine(commandLine, join(DIST, 'web'))
// several editions sign in at their customer's site, which is not here
const signsInHere = ['SAMBRO', 'ORBEL'].includes(buildSettings().APP_DIST ?? '')
console.log(`Tavrelle is running. Open ${service.url}${signsInHere ? '' : '#/account-login'}`)
