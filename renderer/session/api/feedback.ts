import { request } from '../request/request'
import type { Query } from '../request/types'

export function fetchFeedbackList(params?: Query) {
  return request({ url: '/feedback', params })
}

export function sendFeedback(data: object) {
  return request({ url: '/feedback', method: 'POST', data })
}

export function exportFeedbackList() {
  return request({ url: '/feedback/export', responseType: 'blob' })
}
