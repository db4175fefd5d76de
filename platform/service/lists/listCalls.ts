import { type Response, Router } from 'express'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import { answer } from '../http/answer'
import { callerOf, isStillSignedIn } from '../http/requireUser'
import type { ServiceContext } from '../ServiceContext'
import { isInProgress, Kind, type StoredComparison } from '../storage/StoredComparison'
import { LiveLists } from './LiveLists'
import { ListQuery, selectRows } from './selectRows'
import { toRow } from './toRow'

interface ListPage {
  items: CompareRecord[]
  total: number
  isFolder: boolean
}

/** Sends the page, then every change of one of its rows, until none is in progress or newer lists take its place. */
function streamPage(
  context: ServiceContext,
  liveLists: LiveLists,
  response: Response,
  { isFolder, ...page }: ListPage,
) {
  const { access, encipher } = response.locals
  response.writeHead(200, {
    'Content-Type': 'text/event-stream',
    'Cache-Control': 'no-store',
    ...(encipher && { 'x-binary-key': '1' }),
  })

  function send(event: 'initial' | 'update', data: object) {
    const payload = encipher
      ? Buffer.from(encipher({ event, data })).toString('base64')
      : JSON.stringify({ event, data })
    response.write(`event: ${event}\ndata: ${payload}\n\n`)
  }

  const statuses = new Map(page.items.map(({ id, status }) => [id, status]))
  const isSettled = () => ![...statuses.values()].some(isInProgress)
  const stopListening = context.comparisons.onChange((changed) => {
    if (!isStillSignedIn(context.accounts, response.req)) statuses.clear()
    for (const id of [changed.id, changed.parent].filter((id) => statuses.has(id))) {
      const comparison = context.comparisons.find(id)
      const row = comparison && access.mayRead(comparison) && toRow(context, comparison, access)
      if (row) send('update', row)
      if (row) statuses.set(id, row.status)
      else statuses.delete(id)
    }
    if (isSettled()) end()
  })
  const list = { caller: callerOf(response.req), isFolder, end }

  function end() {
    stopListening()
    liveLists.remove(list)
    response.end()
  }

  response.on('close', end)
  send('initial', page)
  if (isSettled()) end()
  else liveLists.add(list)
}

export function listCalls(context: ServiceContext): Router {
  const liveLists = new LiveLists()

  /** A folder has the marks of its pairs. */
  const hasWrongMark = (comparison: StoredComparison) =>
    [comparison, ...(comparison.type === Kind.FOLDER ? context.comparisons.pairsOf(comparison.id) : [])].some(
      ({ wrongDiffs }) => wrongDiffs?.length,
    )

  return Router()
    .post('/compares', ({ body }, response) => {
      const query = ListQuery.parse(body)
      const { access } = response.locals
      const rows = access
        .comparisons()
        .filter(({ task }) => !task)
        .filter((comparison) => query.feedback !== 'wrong' || hasWrongMark(comparison))
        .map((comparison) => toRow(context, comparison, access))
      const page = selectRows(rows, query)
      for (const row of query.compressed_folder ? page.items : []) {
        const { archives } = access.comparison(row.id)
        row.compressed_folder = archives && { folder: archives }
      }
      if (!query.sse) return answer(response, page)
      return streamPage(context, liveLists, response, { ...page, isFolder: query.parent !== undefined })
    })
    .get('/otm-common/compares', ({ query }, response) => {
      // the one-to-many page steps through a container's comparisons: here, a folder's pairs
      const folder = response.locals.access.comparison(String(query.container_id))
      const pairs = context.comparisons.pairsOf(folder.id)
      return answer(
        response,
        pairs.map(({ id, status, name2 }) => ({ id, status, file2_name: name2 })),
      )
    })
    .get('/compares/usernames', (_request, response) => {
      const owners = new Set(response.locals.access.comparisons().map(({ uid }) => uid))
      const accounts = context.accounts.all().filter(({ id }) => owners.has(id))
      return answer(
        response,
        accounts.map(({ profile: { nickname } }) => ({ nickname })),
      )
    })
}
