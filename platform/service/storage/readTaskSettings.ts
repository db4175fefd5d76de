import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { z } from 'zod'
import { TASK_PERMISSION, TASK_STATUS } from '@/session/api/taskStatus'

const Settings = z.object({
  taskPrompt: z.string().default(''),
  controlStatus: z.literal(Object.values(TASK_STATUS)).default(TASK_STATUS.UNPROCESSED),
  user_task_permission: z.literal(Object.values(TASK_PERMISSION)).default(TASK_PERMISSION.EDITING),
})

export interface TaskSettings extends z.infer<typeof Settings> {
  isUnreadable?: boolean
}

/** The task's optional `task.json`. One that cannot be read may have meant to lock the task, so it allows no change. */
export function readTaskSettings(folder: string): TaskSettings {
  const file = join(folder, 'task.json')
  try {
    return Settings.parse(existsSync(file) ? JSON.parse(readFileSync(file, 'utf8').trim()) : {})
  } catch (error) {
    const reason =
      error instanceof z.ZodError ? `${error.issues[0].path.join('.') || '内容'} 的值无效` : '不是有效的 JSON'
    const taskPrompt = `task.json 无法读取：${reason}`
    return { ...Settings.parse({ taskPrompt, user_task_permission: TASK_PERMISSION.VIEWING }), isUnreadable: true }
  }
}
