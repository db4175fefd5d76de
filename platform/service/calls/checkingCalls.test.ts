import { makePdf } from '@tests/fixtures/makePdf'
import { createRepeatProject } from '@tests/harness/createRepeatProject'
import { startTestService } from '@tests/harness/startTestService'
import { expect, test } from 'vitest'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import { ErrorType } from '../base/ApiError'

const [a, b, c] = await Promise.all(['价款十元', '价款九元', '价款八元'].map((text) => makePdf({ pages: [text] })))
const ids = (rows: CompareRecord[]) => rows.map(({ id }) => id)

test('lists the user’s other runs of the same kind on the same two files', async () => {
  const service = await startTestService()
  const { api } = service
  const first = await api.compare({ left: a, right: b })
  const again = await api.compare({ left: a, right: b, names: ['旧.pdf', '新.pdf'] })
  await api.compare({ left: b, right: a })
  await api.compare({ left: a, right: c })
  await createRepeatProject(api, { 'a.pdf': a, 'b.pdf': b })
  await (await service.signInAs('li')).compare({ left: a, right: b })

  const same = await api.call<CompareRecord[]>(`GET /compares/${again.id}/same-file-compares`)
  expect(same).toMatchObject([{ id: first.id, file1_id: first.file1, total_diff: 1 }, { id: again.id }])
})

test('an administrator’s marks find their comparison, until it is compared again', async () => {
  const service = await startTestService()
  const admin = await service.signInAs('admin')
  const { id } = await service.api.compare({ left: a, right: b })
  await service.api.compare({ left: a, right: c })
  const path = `/datasets/${id}/feedback`
  const found = async () =>
    ids((await admin.call<{ items: CompareRecord[] }>('POST /compares', { feedback: 'wrong' })).items)

  for (const call of [`GET ${path}`, `PUT ${path}`, `POST ${path}/push`]) {
    expect((await service.api.fetch(call)).status).toBe(403)
  }
  expect((await admin.fetch(`PUT ${path}`, { id: 99, type: 'wrong' })).status).toBe(404)
  for (const type of ['wrong', 'correct']) await admin.call(`PUT ${path}`, { id: 1, type })
  expect(await found()).toEqual([])
  for (const type of ['wrong', 'wrong']) await admin.call(`PUT ${path}`, { id: 1, type })
  expect([await found(), await admin.call(`GET ${path}`)]).toEqual([[id], { wrong: [1] }])

  await admin.call(`POST /launch-compare/${id}`, {})
  expect([await found(), await admin.call(`GET ${path}`)]).toEqual([[], { wrong: [] }])
})

test('once it is compared again, no call takes an id of the run before for one of the new differences', async () => {
  const admin = await (await startTestService()).signInAs('admin')
  const { id } = await admin.compare({ left: a, right: b })
  const calls = [
    [`POST /compares/${id}/contexts`, { diff_ids: [1] }],
    [`PUT /compare/${id}/disregard`, { diff_ids: [1] }],
    [`PUT /datasets/${id}/feedback`, { id: 1, type: 'wrong' }],
  ] as const
  for (const [call, body] of calls) await admin.call(call, body)
  await admin.call(`POST /launch-compare/${id}`, {})
  // once while it runs, and once after it has ended
  for (let round = 0; round < 2; round++) {
    for (const [call, body] of calls)
      await expect(admin.call(call, body)).rejects.toMatchObject({ type: ErrorType.NO_RESULT })
    await admin.ended(id)
  }
  expect(await admin.call(`GET /compare/${id}/disregard`)).toEqual([])
})
