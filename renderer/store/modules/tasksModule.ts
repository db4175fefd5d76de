import type { TaskGroup, WorkflowTask } from '@/session/api/tasks'
import { fieldGetters, fieldSetter } from '../fieldAccess'

interface TasksState {
  /** The `task_ids` of each expanded task group. */
  expandedProject: TaskGroup['task_ids'][]
  /** The task whose dialog is open. */
  currentTask: WorkflowTask | null
}

const state = (): TasksState => ({ expandedProject: [], currentTask: null })
const set = fieldSetter<TasksState>()

export const tasksModule = {
  namespaced: true,
  state,
  getters: fieldGetters(state),
  mutations: {
    SET_EXPANDED_PROJECT: set('expandedProject'),
    SET_CURRENT_TASK: set('currentTask'),
  },
}

// Two editions keep their task groups under names of their own. Each installation gets its own state.
export const GRONVAModule = tasksModule
export const MIRATOLModule = tasksModule
