import { wordContract } from '@tests/fixtures/officeContracts'
import { makeContracts } from '@tests/harness/resultSteps'
import { startTestService } from '@tests/harness/startTestService'
import { expect, test } from 'vitest'
import type { TestDatasetDetail } from '@/session/api/testDatasets'

test('a reported difference is fixed once a later run lacks it; sets are of PDFs, and for administrators', async () => {
  const { api, signInAs } = await startTestService()
  const admin = await signInAs('admin')
  const { id } = await api.compare(await makeContracts())
  const [price, header] = [1, 6]
  for (const wrong of [price, header]) await admin.call(`PUT /datasets/${id}/feedback`, { id: wrong, type: 'wrong' })
  await admin.call(`POST /datasets/${id}/feedback/push`, {})
  const detail = () => admin.call<TestDatasetDetail>('GET /datasets/set-1')

  await api.call(`POST /launch-compare/${id}`, { config: { ignore_header_footer: true } })
  await api.ended(id)
  await admin.call(`POST /datasets/${id}/feedback/push`, {})
  expect(await detail()).toMatchObject({
    fix_status: 'partially_fixed',
    diff_count: 6,
    fix_results: [
      { wrong_id: price, fixed: false },
      { wrong_id: header, fixed: true },
    ],
  })
  expect(await admin.call('GET /datasets?fix_status=fixed')).toEqual({ items: [], total: 0 })
  await admin.call(`POST /datasets/${id}/feedback/push`, { force: true })
  expect(await detail()).toMatchObject({ fix_status: 'no_wrong', diff_count: 5 })

  for (const path of ['', '/set-1', '/set-1/data', '/set-1/files/file1/download_pdf']) {
    expect((await api.fetch(`GET /datasets${path}`)).status, path).toBe(403)
  }
  const word = await api.compare({ left: wordContract(false), right: wordContract(true), names: ['a.docx', 'b.docx'] })
  await expect(admin.call(`POST /datasets/${word.id}/feedback/push`, {})).rejects.toMatchObject({ httpStatus: 409 })
})
