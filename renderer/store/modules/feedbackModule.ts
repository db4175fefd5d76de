/*
 * Passes feedback requests straight to the API as store actions and holds no state; callers get
 * each request's own result.
 */
import { exportFeedbackList, fetchFeedbackList, sendFeedback } from '@/session/api/feedback'
import type { Query } from '@/session/request/types'

export const feedbackModule = {
  namespaced: true,
  actions: {
    fetchFeedbackList: (_: unknown, params?: Query) => fetchFeedbackList(params),
    sendFeedback: (_: unknown, data: object) => sendFeedback(data),
    exportFeedbackList: (_: unknown) => exportFeedbackList(),
  },
}
