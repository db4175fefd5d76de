import { randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import { copyFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { type Request, Router } from 'express'
import { z } from 'zod'
import type { Access } from '../Access'
import { ApiError, ErrorType } from '../http/ApiError'
import { answer } from '../http/answer'
import { receiveFiles, uploadsOf } from '../http/receiveFiles'
import { FORGOTTEN_OUTCOME } from '../queue/ComparisonQueue'
import type { ServiceContext } from '../ServiceContext'
import { NO_OWNER, nowInSeconds, Status, type StoredComparison, type TaskMembership } from '../storage/StoredComparison'
import { moveDurably } from '../storage/writeDurably'
import { GroupQuery, selectGroups, toTaskInfo } from '../tasks/taskViews'

const Id = z.coerce.string()
const UploadForm = z.union([z.object({ compare_id: z.string() }), z.object({ task_id: z.string() })])

interface Draft {
  name: string
  path: string
}

function uploaded(request: Request, field: string): Draft {
  const upload = uploadsOf(request).find(({ fieldname }) => fieldname === field)
  if (!upload?.size) throw new ApiError(400, '上传文件不能为空', ErrorType.EMPTY_UPLOAD)
  return { name: upload.originalname, path: upload.path }
}

/** Workflow tasks and their pairs. */
export function taskCalls(context: ServiceContext): Router {
  const { comparisons, queue, config } = context

  function pairToChange(access: Access, id: unknown): { pair: StoredComparison; task: TaskMembership } {
    const pair = access.comparison(Id.parse(id))
    if (!pair.task) throw new ApiError(409, '此比对不属于任何任务')
    access.task(pair.task.id, 'change')
    return { pair, task: pair.task }
  }

  function awaitedPair(access: Access, id: string) {
    const found = pairToChange(access, id)
    if (found.pair.status !== Status.AWAIT_UPLOAD) throw new ApiError(409, '文档2已上传，请先删除再重新上传')
    return found
  }

  function start(access: Access, pair: StoredComparison, task: TaskMembership, left: Draft, right: Draft) {
    moveDurably(left.path, comparisons.filePath(pair, 1, left.name))
    moveDurably(right.path, comparisons.filePath(pair, 2, right.name))
    queue.add(pair, { task, uid: access.account.id, name1: left.name, name2: right.name, upload_at: nowInSeconds() })
  }

  function startAddedPair(request: Request, access: Access, taskId: string) {
    const task = { id: access.task(taskId, 'change').id }
    const [left, right] = [uploaded(request, 'file1'), uploaded(request, 'file2')]
    start(access, comparisons.create({ uid: access.account.id, task }), task, left, right)
  }

  async function startGivenPair(request: Request, access: Access, id: string, copy: string) {
    const { id: taskId, given = '' } = awaitedPair(access, id).task
    const right = uploaded(request, 'file2')
    const source = join(access.task(taskId).folder, given)
    if (!given || !existsSync(source)) throw new ApiError(409, `任务中已没有“${given}”`)
    await copyFile(source, copy)
    // asked again: another upload may have come meanwhile
    const { pair, task } = awaitedPair(access, id)
    start(access, pair, { ...task, canceled: false }, { name: given, path: copy }, right)
  }

  const receivePair = receiveFiles(comparisons.incoming, { files: 2, sizeMB: config.max_file_size_mb })

  return Router()
    .get('/tasks/groups', ({ query }, response) => answer(response, selectGroups(context, GroupQuery.parse(query))))
    .get('/tasks/compares', ({ query }, response) =>
      answer(response, toTaskInfo(context, response.locals.access.task(Id.parse(query.taskId)))),
    )
    .get('/tasks/:id/permission', ({ params }, response) => {
      const { user_task_permission } = response.locals.access.task(params.id).settings
      return answer(response, { user_task_permission })
    })
    .post('/tasks/compares', receivePair, async (request, response) => {
      const copy = join(comparisons.incoming, randomUUID())
      try {
        const { access } = response.locals
        const form = UploadForm.parse(request.body)
        access.requireCreation('FILE')
        if ('compare_id' in form) await startGivenPair(request, access, form.compare_id, copy)
        else startAddedPair(request, access, form.task_id)
      } finally {
        const drafts = [copy, ...uploadsOf(request).map(({ path }) => path)]
        await Promise.all(drafts.map((draft) => rm(draft, { force: true })))
      }
      return answer(response)
    })
    .post('/tasks/re-compare/:id', ({ params }, response) => {
      const { pair } = pairToChange(response.locals.access, params.id)
      if (pair.status === Status.AWAIT_UPLOAD) throw new ApiError(409, '文档2尚未上传')
      queue.add(pair, {})
      return answer(response)
    })
    .post('/tasks/cancel-compare', ({ query }, response) => {
      const { pair, task } = pairToChange(response.locals.access, query.compare_id)
      if (task.given === undefined) comparisons.remove(pair)
      else {
        const forgotten = { ...FORGOTTEN_OUTCOME, name2: undefined, share: undefined, comments: undefined }
        comparisons.countAsRemoved(pair)
        comparisons.update(pair, {
          exports: undefined,
          ...forgotten,
          uid: NO_OWNER,
          status: Status.AWAIT_UPLOAD,
          task: { ...task, canceled: true },
        })
        comparisons.removeFiles(pair)
      }
      return answer(response)
    })
    .post('/tasks/comment-compare', ({ body }, response) => {
      const { pair, task } = pairToChange(response.locals.access, body.compare_id)
      comparisons.update(pair, { task: { ...task, remark: z.string().trim().parse(body.comments) } })
      return answer(response)
    })
}
