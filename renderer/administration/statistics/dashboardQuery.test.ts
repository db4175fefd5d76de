import { connectTestSession } from '@tests/session/connectTestSession'
import { setBuildSettings } from '@tests/setBuildSettings'
import dayjs from 'dayjs'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { LocationQuery } from 'vue-router'
import { formatFigure } from './dashboardColumns'
import { getDeafultSearchParams, statisticsBody } from './dashboardQuery'

const range = (start: string, end: string) => ({ start: dayjs(start).unix(), end: dayjs(`${end} 23:59:59`).unix() })
const date = ['2030-03-15', '2030-05-02'].map((day) => String(dayjs(day).valueOf()))

test.each<{ edition?: string; query: LocationQuery; body: object }>([
  { query: {}, body: { interval: 'month', ...range('2030-06-01', '2030-06-30') } },
  { query: { statisticsType: 'day' }, body: { interval: 'day', ...range('2030-06-01', '2030-06-10') } },
  {
    query: { date, includeDeleted: 'false', page: '3' },
    body: { interval: 'month', ...range('2030-03-01', '2030-05-31'), include_deleted: false, page: 3 },
  },
  {
    query: { date: null, taskType: 'similarity_project' },
    body: { interval: 'month', container_type: 'similarity_project' },
  },
  { edition: 'NEMBRA', query: { statisticsType: 'bu', username: '7' }, body: { by_bu: true, search_bu: '7' } },
  {
    edition: 'DARVOL',
    query: { date: null, statisticsType: 'user', taskType: 'process' },
    body: { by_user: true, search_user: '', task_type: 'process', container_type: 'one_to_many_common' },
  },
  {
    edition: 'ORBEL',
    query: { date: null, statisticsType: 'user', search_company: '远航', search_user: ['007', '008'] },
    body: { by_user: true, search_company: ['远航'], search_user: ['007', '008'] },
  },
])('the address $query asks for $body', ({ edition = 'SAMBRO', query, body }) => {
  setBuildSettings({ APP_DIST: edition })
  connectTestSession({})
  vi.setSystemTime(dayjs('2030-06-10 09:00').toDate())
  onTestFinished(() => void vi.useRealTimers())
  expect(statisticsBody(getDeafultSearchParams(query), {})).toEqual({
    include_deleted: true,
    task_type: 'general',
    page: 1,
    size: 20,
    ...body,
  })
})

test.each([
  ['SAMBRO', 'average_diff_count', 3.456, '3.46'],
  ['SAMBRO', 'average_diff_count', 2.5, '2.5'],
  ['SAMBRO', 'average_page_analysis_cost', 0.125, '0.125'],
  ['SAMBRO', 'diff_count', null, '-'],
  ['SAMBRO', 'diff_count', 1234567, '1234567'],
  ['NEMBRA', 'diff_count', 1234567, '1,234,567'],
])('%s shows %s %s as %s', (APP_DIST, key, value, shown) => {
  setBuildSettings({ APP_DIST })
  expect(formatFigure(key, value)).toBe(shown)
})
