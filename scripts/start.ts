import { join } from 'node:path'
import { buildIfStale } from './buildIfStale.ts'
import { buildSettings } from './buildSettings.ts'
import { readCommandLine } from './commandLine.ts'
import { DIST } from './paths.ts'
import { startFromCommandLine } from './startFromCommandLine.ts'

const commandLine = readCommandLine()
await buildIfStale()
const service = await startFromCommandLine(commandLine, join(DIST, 'web'))
const { APP_DIST = '', APP_CUSTOM_ROUTE } = buildSettings()
// several editions sign in at their customer's site, which is not here
const signsInHere = ['SAMBRO', 'ORBEL'].includes(APP_DIST)
// the account form, unless the QR code has been told whom to sign in
const signInRoute = APP_CUSTOM_ROUTE === 'sambro' && !commandLine.scanAs ? '#/account-login' : '#/login'
console.log(`Tavrelle is running. Open ${service.url}${signsInHere ? '' : signInRoute}`)
