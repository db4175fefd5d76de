import { existsSync } from 'node:fs'
import { copyFile } from 'node:fs/promises'
import { join } from 'node:path'
import { Router } from 'express'
import { z } from 'zod'
import { ApiError, emptyUpload } from '../base/ApiError'
import type { Access } from '../http/Access'
import { answer } from '../http/answer'
import { fileIn, type ReceivedForm, receiveFiles } from '../http/receiveFiles'
import { FORGOTTEN_OUTCOME } from '../queue/ComparisonQueue'
import type { ServiceContext } from '../ServiceContext'
import { NO_OWNER, nowInSeconds, Status, type StoredComparison, type TaskMembership } from '../storage/StoredComparison'
import { flush, moveDurably } from '../storage/writeDurably'
import { GroupQuery, selectGroups, toTaskInfo } from './taskViews'

const Id = z.coerce.string()
const UploadForm = z.union([z.object({ compare_id: z.string() }), z.object({ task_id: z.string() })])

interface Draft {
  name: string
  path: string
}

function uploaded(received: ReceivedForm, field: string): Draft {
  const upload = fileIn(received, field)
  if (!upload) throw emptyUpload()
  return upload
}

/** Workflow tasks and their pairs. */
export function taskCalls(context: ServiceContext): Router {
  const { comparisons, queue, config } = context
  const limits = { files: 2, sizeMB: config.max_file_size_mb }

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

  function startAddedPair(received: ReceivedForm, access: Access, taskId: string) {
    const task = { id: access.task(taskId, 'change').id }
    const [left, right] = [uploaded(received, 'file1'), uploaded(received, 'file2')]
    start(access, comparisons.create({ uid: access.account.id, task }), task, left, right)
  }

  async function startGivenPair(received: ReceivedForm, access: Access, id: string) {
    const { id: taskId, given = '' } = awaitedPair(access, id).task
    const right = uploaded(received, 'file2')
    const source = join(access.task(taskId).folder, given)
    if (!given || !existsSync(source)) throw new ApiError(409, `任务中已没有“${given}”`)
    const copy = received.newDraft()
    await copyFile(source, copy)
    await flush(copy)
    // asked again: another upload may have come meanwhile
    const { pair, task } = awaitedPair(access, id)
    start(access, pair, { ...task, canceled: false }, { name: given, path: copy }, right)
  }

  async function storeUpload(received: ReceivedForm, access: Access) {
    const form = UploadForm.parse(received.body)
    access.requireCreation('FILE')
    if ('compare_id' in form) await startGivenPair(received, access, form.compare_id)
    else startAddedPair(received, access, form.task_id)
  }

  return Router()
    .get('/tasks/groups', ({ query }, response) => answer(response, selectGroups(context, GroupQuery.parse(query))))
    .get('/tasks/compares', ({ query }, response) =>
      answer(response, toTaskInfo(context, response.locals.access.task(Id.parse(query.taskId)))),
    )
    .get('/tasks/:id/permission', ({ params }, response) => {
      const { user_task_permission } = response.locals.access.task(params.id).settings
      return answer(response, { user_task_permission })
    })
    .post('/tasks/compares', receiveFiles(comparisons.incoming, limits, storeUpload))
    .post('/tasks/re-compare/:id', ({ params }, response) => {
      const { pair } = pairToChange(response.locals.access, params.id)
      if (pair.status === Status.AWAIT_UPLOAD) throw new ApiError(409, '文档2尚未上传')
      response.locals.access.requireRerun(pair)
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
