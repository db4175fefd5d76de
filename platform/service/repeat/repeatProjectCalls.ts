import { type Response, Router } from 'express'
import { z } from 'zod'
import type { SimilarityProject } from '@/session/api/similarity'
import { ApiError } from '../base/ApiError'
import { answer } from '../http/answer'
import { receiveFiles } from '../http/receiveFiles'
import { holds } from '../lists/holds'
import { PAGING, pageOf } from '../lists/pageOf'
import { ListQuery } from '../lists/selectRows'
import type { ServiceContext } from '../ServiceContext'
import { isProject, Kind, nowInSeconds, Status } from '../storage/StoredComparison'
import { ProjectName, ProjectSettings } from './RepeatProject'
import { storeProjectUpload } from './storeProjectUpload'
import { hasExport, toProjectRow } from './toProjectRow'

const { status, cmp_id, start, end, fname } = ListQuery.shape
const ProjectQuery = z.object({ ...PAGING, status, id: cmp_id, cmp_id, name: fname, username: fname, start, end })

function matches(row: SimilarityProject, query: z.infer<typeof ProjectQuery>, userName?: string): boolean {
  const created = row.created_utc ?? 0
  return (
    (query.status === undefined || row.status === query.status) &&
    (query.id === undefined || row.id === query.id) &&
    (query.cmp_id === undefined || Boolean(row.items?.includes(query.cmp_id))) &&
    holds(query.name ?? '', row.name) &&
    holds(query.username ?? '', row.nickname ?? '', userName) &&
    created >= (query.start ?? created) &&
    created <= (query.end ?? created)
  )
}

/** The projects of the repeat check. Their pairs are comparisons, and are listed and read as such. */
export function repeatProjectCalls(context: ServiceContext): Router {
  const { comparisons, accounts, config, sendExport } = context
  // one more than a baseline and a full list, so that too many are refused in a user's words
  const limits = { files: config.similarity_file_count_limit + 2, sizeMB: config.similarity_max_file_size_mb }
  const receiveDocuments = receiveFiles(comparisons.incoming, limits, (form, access) =>
    storeProjectUpload(context, form, access),
  )

  async function sendTable(response: Response, id: string, title: string, kind: 'repeatTable' | 'keyElementTable') {
    const project = response.locals.access.project(id)
    const pairs = comparisons.pairsOf(project.id)
    if (!hasExport(pairs)) throw new ApiError(409, '查重尚未完成，没有可导出的结果')
    const stored = pairs.map((pair) => ({
      pair,
      path: pair.status === Status.DONE ? comparisons.resultPath(pair) : undefined,
    }))
    await sendExport(response, `${title}-${project.id}.xlsx`, kind, (resultPath) => ({ pairs: stored, resultPath }))
    comparisons.countExport(project, 'excel')
  }

  return Router()
    .get('/similarity/projects', (request, response) => {
      const query = ProjectQuery.parse(request.query)
      const projects = response.locals.access.comparisons().filter(isProject).reverse()
      const rows = projects.flatMap((project) => {
        const row = toProjectRow(context, project)
        return matches(row, query, accounts.find(project.uid)?.profile.origin_id) ? row : []
      })
      return answer(response, pageOf(rows, query))
    })
    .post('/similarity/projects', ({ body }, response) => {
      const { access } = response.locals
      access.requireCreation('SIMILARITY')
      const { name, ...settings } = ProjectSettings.extend({ name: ProjectName }).parse(body)
      const repeatCheck = { ...settings, documents: [] }
      return answer(response, {
        id: comparisons.create({ uid: access.account.id, type: Kind.PROJECT, name, repeatCheck }).id,
      })
    })
    .post('/similarity/projects/upload', receiveDocuments)
    .put('/similarity/projects/:id/name', ({ params, body }, response) => {
      const project = response.locals.access.project(params.id, 'change')
      const repeatCheck = { ...project.repeatCheck, renamed_utc: nowInSeconds() }
      comparisons.update(project, { name: ProjectName.parse(body.name), repeatCheck })
      return answer(response)
    })
    .delete('/similarity/projects/:id', ({ params }, response) => {
      comparisons.remove(response.locals.access.project(params.id, 'change'))
      return answer(response)
    })
    .get('/similarity/projects/:id/templates', ({ params }, response) =>
      answer(response, response.locals.access.project(params.id).repeatCheck.templates),
    )
    .get('/similarity/projects/:id/excel', ({ params }, response) =>
      sendTable(response, params.id, '查重结果', 'repeatTable'),
    )
    .get('/similarity/projects/:id/bidding-excel', ({ params }, response) =>
      sendTable(response, params.id, '关键要素审核', 'keyElementTable'),
    )
}
