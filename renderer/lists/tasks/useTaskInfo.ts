import { computed, onScopeDispose, shallowRef } from 'vue'
import { useRouter } from 'vue-router'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { polling } from '@/base/timing/polling'
import { useLifetime } from '@/base/timing/useLifetime'
import { isTaskNeedFresh, TASK_PERMISSION, TASK_STATUS } from '@/session/api/taskStatus'
import { getTaskCompares, getTaskPermission, type TaskInfo } from '@/session/api/tasks'
import { showFailure } from '@/session/errors/showFailure'

const REFRESH_DELAY_MS = 5000

const UNPREPARED: readonly number[] = [
  TASK_STATUS.FILES_PREPARING,
  TASK_STATUS.FILES_PREPARE_FAIL,
  TASK_STATUS.TO_BE_PAIRED,
]

const canChange = ({ taskStatus, controlStatus }: TaskInfo) =>
  isTaskNeedFresh(controlStatus) && !UNPREPARED.includes(taskStatus)

/** One task and the user's right on it, kept current for as long as the task can change. */
export function useTaskInfo(taskId: number, onLoaded: (info: TaskInfo) => void) {
  const router = useRouter()
  const taskInfo = shallowRef<TaskInfo>()
  const compareList = shallowRef<TaskInfo['fileList']>([])
  /** Until it is known the user can only look. */
  const taskPermission = shallowRef<number>()
  const loading = shallowRef(true)
  /** Why the last load brought no task; empty when it did. */
  const failure = shallowRef('')
  const lifetime = useLifetime()
  const loads = new LoadCounter(lifetime)

  function show({ data }: { data: TaskInfo }) {
    compareList.value = data.fileList.filter(({ display }) => display)
    taskInfo.value = data
    failure.value = ''
    onLoaded(data)
  }

  async function loadPermission() {
    if (taskPermission.value !== undefined) return
    await loads.load('permission', getTaskPermission(taskId), ({ data }) => {
      taskPermission.value = data.user_task_permission
    })
  }

  async function reload() {
    if (lifetime.aborted) return
    try {
      await loads.load('task', getTaskCompares({ ext_sys: 'self', taskId }), show)
    } catch (error) {
      // once: the refreshes go on, and would tell it again every few seconds
      failure.value ||= showFailure(error)
      if (!taskInfo.value && router.currentRoute.value.name !== 'taskList') router.push('/taskList')
    }
  }

  async function start() {
    await loadPermission().catch(showFailure)
    await reload()
    loading.value = false
  }

  /** Loads the task again, and what the first loads failed to bring. */
  async function refresh() {
    if (loading.value) return
    if (!taskInfo.value || canChange(taskInfo.value)) await reload()
    await loadPermission()
  }

  start()
  onScopeDispose(polling(refresh, REFRESH_DELAY_MS, { leading: false }))

  const canEdit = computed(() => taskPermission.value === TASK_PERMISSION.EDITING)
  return { taskInfo, compareList, canEdit, loading, failure, reload }
}
