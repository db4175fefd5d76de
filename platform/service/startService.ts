import { once } from 'node:events'
import { accessSync, constants, mkdirSync } from 'node:fs'
import { tmpdir } from 'node:os'
import express, { Router } from 'express'
import { claimFolder } from '../claimFolder'
import { companyCalls } from './administration/companyCalls'
import { publicEditionCalls } from './administration/publicEditionCalls'
import { queueCalls } from './administration/queueCalls'
import { statisticsCalls } from './administration/statisticsCalls'
import { userManagementCalls } from './administration/userManagementCalls'
import { archiveCalls } from './archives/archiveCalls'
import { StartFailure } from './base/StartFailure'
import { checkingCalls } from './calls/checkingCalls'
import { commentCalls } from './calls/commentCalls'
import { creationCalls } from './calls/creationCalls'
import { datasetCalls } from './calls/datasetCalls'
import { fileCalls } from './calls/fileCalls'
import { resultCalls } from './calls/resultCalls'
import { accountCalls, signInCalls } from './calls/sessionCalls'
import { shareOwnerCalls, shareVisitorCalls } from './calls/shareCalls'
import { tokenCalls, tokenRefreshCall } from './calls/tokenCalls'
import { userShareCalls } from './calls/userShareCalls'
import { conversionCalls } from './conversion/conversionCalls'
import { answerFailure, noSuchCall } from './http/answerFailure'
import { Faults } from './http/Faults'
import { loopbackOnly } from './http/loopbackOnly'
import { readRequest } from './http/readRequest'
import { requireUser } from './http/requireUser'
import { BASE_PATH, servePages } from './http/servePages'
import { listCalls } from './lists/listCalls'
import { officeCalls } from './office/officeCalls'
import { repeatPairCalls } from './repeat/repeatPairCalls'
import { repeatProjectCalls } from './repeat/repeatProjectCalls'
import { createContext, type ServiceContext } from './ServiceContext'
import type { ServiceOptions } from './ServiceOptions'
import { taskCalls } from './tasks/taskCalls'
import { textCalls } from './text/textCalls'
import { makerServers } from './widgets/makerServers'

/** The groups of calls that need a signed-in user. A new group is one more entry. */
const USER_CALLS = [
  accountCalls,
  tokenCalls,
  userManagementCalls,
  publicEditionCalls,
  statisticsCalls,
  queueCalls,
  companyCalls,
  listCalls,
  creationCalls,
  archiveCalls,
  conversionCalls,
  resultCalls,
  officeCalls,
  datasetCalls,
  fileCalls,
  commentCalls,
  textCalls,
  checkingCalls,
  shareOwnerCalls,
  userShareCalls,
  repeatProjectCalls,
  repeatPairCalls,
  taskCalls,
]

function createApi(context: ServiceContext, faults: Faults) {
  return Router()
    .use(readRequest(context), faults.apply)
    .use(signInCalls(context), tokenRefreshCall(context), shareVisitorCalls(context))
    .use(requireUser(context), ...USER_CALLS.map((calls) => calls(context)))
    .use(noSuchCall)
}

/** Starts the comparison service on the loopback address and takes up the comparisons that were waiting. */
export async function startService(options: ServiceOptions) {
  makeWritable(options.dataDir)
  const freeFolder = await claimFolder(options.dataDir).catch((cause) => {
    throw new StartFailure(`The service cannot use the temporary folder ${tmpdir()}: choose another with TMPDIR.`, {
      cause,
    })
  })
  if (!freeFolder)
    throw new StartFailure(`Another service is using ${options.dataDir}: end it, or choose a folder with --data.`)
  try {
    return await serve(options, freeFolder)
  } catch (error) {
    freeFolder()
    throw error
  }
}

function makeWritable(folder: string) {
  try {
    mkdirSync(folder, { recursive: true })
    accessSync(folder, constants.W_OK)
  } catch (cause) {
    throw new StartFailure(`The service cannot write to ${folder}: choose another folder with --data.`, { cause })
  }
}

async function serve(options: ServiceOptions, freeFolder: () => void) {
  const context = createContext(options)
  if (options.scanAs !== undefined && !context.accounts.findByName(options.scanAs)) {
    throw new StartFailure(`--scan-as names no account: there is no "${options.scanAs}".`)
  }
  const faults = new Faults()
  const app = express().disable('x-powered-by').use(loopbackOnly)
  app.use(`${BASE_PATH}api/v1`, createApi(context, faults))
  app.use(makerServers(context, faults))
  if (options.pagesDir) app.use(servePages(options.pagesDir))
  app.use(answerFailure(context.log))

  const server = app.listen(options.port ?? 0, '127.0.0.1')
  await once(server, 'listening')
  const address = server.address()
  if (!address || typeof address === 'string') throw new Error('The service has no port')
  context.comparisons.clearIncoming()
  context.jobs.start()
  context.staff.start()

  return {
    /** Ends in "/tavrelle/". */
    url: `http://127.0.0.1:${address.port}${BASE_PATH}`,
    /** Every call that it answers is somewhere below this. */
    router: app.router,
    faults,
    accounts: context.accounts,
    staff: context.staff,
    /** Stopped, it lets comparisons wait. */
    jobs: context.jobs,
    /** Signs every user out everywhere, as an expired session would. */
    endSessions: () => context.accounts.endSessions(),
    async close() {
      context.jobs.stop()
      context.staff.stop()
      server.close()
      server.closeAllConnections()
      await once(server, 'close')
      freeFolder()
    },
  }
}

export type Service = Awaited<ReturnType<typeof startService>>
