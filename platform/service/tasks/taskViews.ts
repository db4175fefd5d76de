import { max, orderBy } from 'lodash-es'
import { z } from 'zod'
import { TASK_STATUS } from '@/session/api/taskStatus'
import type { TaskCompare, TaskGroup, TaskInfo } from '@/session/api/tasks'
import type { Paged } from '@/session/request/types'
import { holds } from '../lists/holds'
import { PAGING, pageOf } from '../lists/pageOf'
import type { ServiceContext } from '../ServiceContext'
import type { StoredComparison } from '../storage/StoredComparison'
import { isBlocked, type Task } from '../storage/TaskStore'
import { taskStatusOf } from './taskStatusOf'

export const GroupQuery = z.object({
  project_name: z.string().default(''),
  ...PAGING,
  order_by: z.literal('project_updated_utc').optional(),
  desc: z.stringbool().default(true),
})

/** The projects with their tasks, newest first unless the query names an order. */
export function selectGroups(
  { tasks, comparisons }: ServiceContext,
  query: z.infer<typeof GroupQuery>,
): Paged<TaskGroup> {
  const uploads = comparisons.all().filter(({ task, name2 }) => task && name2)
  const groups = tasks.projects().map(({ id, names: [project_name], tasks }): TaskGroup => {
    const ownUploads = uploads.filter(({ task }) => tasks.some(({ id }) => id === task?.id))
    return {
      // the key by which a list remembers that the project is open, so it must not change with its tasks
      task_ids: String(id),
      project_id: id,
      project_name,
      project_updated_utc: max([
        ...tasks.map(({ created_utc }) => created_utc),
        ...ownUploads.map(({ upload_at }) => upload_at),
      ]),
      task_info: tasks.map(({ id, names: [, run_name], created_utc }) => ({ id, run_name, created_utc })),
    }
  })
  const { project_name, page, size = 20, order_by = 'project_id', desc } = query
  const found = groups.filter((group) => holds(project_name, group.project_name))
  return pageOf(orderBy(found, order_by, desc ? 'desc' : 'asc'), { page, size })
}

function toTaskCompare({ accounts }: ServiceContext, task: Task, pair: StoredComparison): TaskCompare {
  const { id, name1, name2, status, progress_data = null, total_diff = null, err_msg = '' } = pair
  const { given, canceled = false, remark = '' } = pair.task ?? {}
  return {
    id,
    name1,
    name2,
    status,
    progress_data,
    total_diff,
    result: err_msg,
    comments: remark,
    manual: given === undefined,
    need_cmp: given !== undefined,
    canceled,
    task_blocked: isBlocked(task),
    display: true,
    ...(name2 && { file2_username: accounts.find(pair.uid)?.profile.nickname, file2_updated_utc: pair.upload_at }),
  }
}

export function toTaskInfo(context: ServiceContext, task: Task): TaskInfo {
  const { taskPrompt, controlStatus, isUnreadable } = task.settings
  const pairs = context.tasks.pairsOf(task)
  return {
    taskName: task.names[1],
    taskPrompt,
    taskStatus: isUnreadable ? TASK_STATUS.FILES_PREPARE_FAIL : taskStatusOf(pairs),
    controlStatus,
    fileList: pairs.map((pair) => toTaskCompare(context, task, pair)),
  }
}
