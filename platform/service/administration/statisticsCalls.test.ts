/*
 * Compares the statistics with figures counted by hand. The first test uploads at chosen moments
 * around a month's end, restarts the service and asks for the same uses by period, user and
 * business unit, as JSON and as a workbook. The second covers a task and a repeat-check project,
 * which are kept out of the general figures. Expected rows are arrays in the order of FIGURES.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { read, utils } from '@e965/xlsx'
import { makePdf } from '@tests/fixtures/makePdf'
import { endedProject, projectUpload } from '@tests/harness/createRepeatProject'
import { startTestService } from '@tests/harness/startTestService'
import { writeTasks } from '@tests/harness/writeTasks'
import dayjs from 'dayjs'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { StatisticsRow } from '@/session/api/dashboard'
import type { Paged } from '@/session/request/types'

/**
 * Each document has two pages, so a finished pair counts 4 pages; the other two differ from this
 * one in one and two places.
 */
const left = await makePdf({ pages: ['价款为100万元。', '工期为30天。'] })
const oneChange = await makePdf({ pages: ['价款为700万元。', '工期为30天。'] })
const twoChanges = await makePdf({ pages: ['价款为700万元。', '工期为45天。'] })

const FIGURES = [
  'compare_count',
  'compare_done',
  'compare_failed',
  'compare_deleted',
  'diff_count',
  'average_diff_count',
  'user_count',
  'file_count',
  'file_page_count',
  'export_excels_count',
  'export_annotations_count',
]

test('the figures of known uploads equal the count by hand, after a restart too', async () => {
  const first = await startTestService()
  // One second before April, so this upload and the next, at midnight, fall in different months
  // and days.
  vi.setSystemTime(dayjs('2030-03-31 23:59:59').toDate())
  const [li, wang] = [
    await first.signInAs('li', { company: '远航' }),
    await first.signInAs('wang', { company: '近水' }),
  ]
  onTestFinished(() => void vi.useRealTimers())

  const exported = await li.compare({ left, right: oneChange })
  await li.fetch(`GET /compares/${exported.id}/excel`)
  vi.setSystemTime(dayjs('2030-04-01 00:00:00').toDate())
  // The telling name is searched for in the data folder at the end, after the removal.
  const removed = await li.compare({ left, right: twoChanges, names: ['机密.pdf', 'b.pdf'] })
  await li.fetch(`GET /diff/${removed.id}/file/${removed.file1}/download-annotation`)
  await li.call(`POST /compares/${removed.id}`)
  vi.setSystemTime(dayjs('2030-04-02 12:00:00').toDate())
  // Forty bytes are no readable PDF, so this comparison fails. It still counts as 1 comparison
  // with 2 files, but with 0 pages.
  await wang.compare({ left: left.slice(0, 40), right: left })
  // Awaits its upload for good, and so must appear in none of the figures.
  await wang.call('POST /compares/new', {})
  await first.close()

  const { signInAs, dataDir } = await startTestService({ dataDir: first.dataDir })
  const admin = await signInAs('admin')
  const march = [1, 1, 0, 0, 1, 1, 1, 2, 4, 1, 0]
  const ofRemoved = [1, 1, 0, 1, 2, 2, 1, 2, 4, 0, 1]
  // Nothing finished, so the average is null and not 0.
  const ofWang = [1, 0, 1, 0, 0, null, 1, 2, 0, 0, 0]
  // The March upload and the removed one together: 1 + 2 differences over 2 finished pairs give
  // 1.5.
  const ofLi = [2, 2, 0, 1, 3, 1.5, 1, 4, 8, 1, 1]
  // The removed upload and the failed one together. The average stays 2, since the failed pair is
  // not among the finished ones it is divided by.
  const april = [2, 1, 1, 1, 2, 2, 2, 4, 4, 0, 1]
  const aprilFirst = dayjs('2030-04-01').unix()
  // Rows are written in the order expected. Keys such as 2030-04 are not array indexes, so
  // Object.entries keeps that order and the sorting is tested too. With start and end both at
  // midnight of 1 April, the upload of that very second must be found, as both bounds belong to
  // the range.
  const cases: [query: object, rows: Record<string, unknown[]>][] = [
    [{ interval: 'month' }, { '2030-04': april, '2030-03': march }],
    [{ interval: 'day' }, { '2030-04-02': ofWang, '2030-04-01': ofRemoved, '2030-03-31': march }],
    [{ interval: 'day', start: aprilFirst, end: aprilFirst }, { '2030-04-01': ofRemoved }],
    [
      { interval: 'month', include_deleted: false },
      { '2030-04': ofWang, '2030-03': march },
    ],
    [
      { by_user: true, search_user: '', order_by: 'compare_count' },
      { wang: ofWang, li: ofLi },
    ],
    [{ by_user: true, search_user: 'AN' }, { wang: ofWang }],
    [{ by_user: true, search_user: [], search_company: ['远航'] }, { li: ofLi }],
    [{ by_bu: true, search_bu: '水' }, { 近水: ofWang }],
    [{ interval: 'month', task_type: 'process' }, {}],
  ]
  for (const [query, rows] of cases) {
    const { items } = await admin.call<Paged<StatisticsRow>>('POST /statistics', query)
    const found = items.map((row) => [row.timestamp ?? row.username ?? row.bu_name, FIGURES.map((key) => row[key])])
    // The query stands on both sides so that a failure shows which case it was.
    expect([query, found]).toEqual([query, Object.entries(rows)])
  }

  // Here the filters come from a query string, where true is text and not a boolean.
  const summary = await admin.call<StatisticsRow>('GET /general-dashboard?include_deleted=true&task_type=general')
  expect(FIGURES.map((key) => summary[key])).toEqual([3, 2, 1, 1, 3, 1.5, 2, 6, 8, 1, 1])
  expect(summary.average_analysis_cost).toBeGreaterThan(0)
  // The clock still stands at 2 April: wang's two files are of today, while li's four, the removed
  // pair's included, are of earlier days.
  await expect(admin.call('GET /users?origin_id=wang')).resolves.toMatchObject({
    items: [{ today_count: 2, total_count: 2 }],
  })
  await expect(admin.call('GET /users?user_name=li')).resolves.toMatchObject({
    items: [{ today_count: 0, total_count: 4 }],
  })

  // A page size of 1 must not shorten the workbook, which holds both months.
  const file = await admin.fetch('POST /statistics', { interval: 'month', size: 1, export_excel: true })
  const [sheet] = Object.values(read(await file.arrayBuffer()).Sheets)
  const cells = utils.sheet_to_json<unknown[]>(sheet, { header: 1 })
  // This column is measured time with no value known beforehand, so it is cut from each row before
  // the comparison.
  const time = cells[0].indexOf('任务平均分析时间（分钟）')
  expect(cells.slice(1).map((row) => row.toSpliced(time, 1))).toEqual([
    ['2030-04', ...april],
    ['2030-03', ...march],
  ])

  // Figures of a removed comparison outlive it, but its document names must not remain in any JSON
  // file of the data folder.
  const kept = readdirSync(dataDir, { recursive: true, encoding: 'utf8' }).filter((name) => name.endsWith('.json'))
  expect(kept.filter((name) => readFileSync(join(dataDir, name), 'utf8').includes('机密'))).toEqual([])
})

test('projects and tasks stand in the queue, and count apart with each document once, removed or not', async () => {
  const { api, jobs, signInAs } = await startTestService({ dataDir: writeTasks({ '甲/审批/合同.pdf': left }) })
  const admin = await signInAs('admin')
  // Holds the task's pair and the project in the queue until the waiting list has been checked.
  jobs.stop()
  await api.call('GET /tasks/groups')
  await api.call('GET /tasks/compares?ext_sys=self&taskId=1')
  const form = new FormData()
  form.append('compare_id', '1')
  form.append('file2', new Blob([twoChanges]), '终稿.pdf')
  await api.call('POST /tasks/compares', form)
  const { id } = await api.call<{ id: number }>('POST /similarity/projects', { name: '滨江路' })
  await api.call(
    'POST /similarity/projects/upload',
    projectUpload(id, { 'a.pdf': left, 'b.pdf': oneChange, 'c.pdf': twoChanges }),
  )
  expect(await admin.call('GET /compares/waiting')).toMatchObject([
    { cmp_type: 'task', project_name: '甲', run_name: '审批', cmp_list: [{ name2: '终稿.pdf' }] },
    { id, cmp_type: 'similarity', name: '滨江路', cmp_list: { length: 3 } },
  ])

  jobs.start()
  await endedProject(api, id)
  // Exported before the removal, so that the count of exports must survive it.
  await api.fetch(`GET /similarity/projects/${id}/excel`)
  await api.call(`DELETE /similarity/projects/${id}`)
  await api.call('POST /tasks/cancel-compare?compare_id=1')
  const queries = ['task_type=general', 'task_type=process', 'container_type=similarity_project']
  // Three documents of 2 pages make 3 pairs. Counted by pair they would be 6 files and 12 pages;
  // counted once each they are 3 and 6.
  expect(await Promise.all(queries.map((query) => admin.call(`GET /general-dashboard?${query}`)))).toMatchObject([
    { compare_count: 0, average_diff_count: null },
    { compare_count: 1, compare_deleted: 1, diff_count: 2, file_page_count: 4 },
    {
      container_count: 1,
      container_deleted: 1,
      compare_done: 3,
      similar_file_count: 3,
      file_page_count: 6,
      export_excels_count: 1,
      average_analysis_cost: expect.any(Number),
      average_page_analysis_cost: expect.any(Number),
    },
  ])
})
