import { type Response, Router } from 'express'
import { z } from 'zod'
import type { FixResult, TestDataset } from '@/session/api/testDatasets'
import { ApiError } from '../base/ApiError'
import { answer, sendStored } from '../http/answer'
import { holds } from '../lists/holds'
import { PAGING, pageOf } from '../lists/pageOf'
import type { ServiceContext } from '../ServiceContext'
import type { StoredDataset } from '../storage/DatasetStore'
import { Status } from '../storage/StoredComparison'

const ListQuery = z.object({
  ...PAGING,
  keyword: z.string().trim().default(''),
  fix_status: z.string().default(''),
})
const FILES = new Map<string, 1 | 2>([
  ['file1', 1],
  ['file2', 2],
])

/** A test set's name in an address. A bare number at that place names a comparison, for its feedback. */
const nameOf = ({ id }: StoredDataset) => `set-${id}`

function fixStatusOf(wrong: number, fixed: number): string {
  if (wrong === 0) return 'no_wrong'
  if (fixed === 0) return 'unfixed'
  return fixed < wrong ? 'partially_fixed' : 'fixed'
}

function toRow(dataset: StoredDataset): TestDataset {
  const { comparisonId, name1, name2, created_utc, reported } = dataset
  const fixed = reported.filter(({ isFixed }) => isFixed).length
  return {
    dataset_id: nameOf(dataset),
    compare_id: comparisonId,
    file1_name: name1,
    file2_name: name2,
    wrong_count: reported.length,
    fixed_count: fixed,
    fix_status: fixStatusOf(reported.length, fixed),
    commit_hashes: [],
    compare_created_utc: created_utc,
  }
}

const fixResultsOf = ({ reported }: StoredDataset) =>
  reported.map(({ id, isFixed }): FixResult => ({ wrong_id: id, fixed: isFixed, commit_hash: '', remark: '' }))

/** The test sets, for administrators. */
export function datasetCalls({ datasets }: ServiceContext): Router {
  function readable({ locals }: Response): StoredDataset[] {
    locals.access.requireAdmin()
    return datasets.all()
  }

  function find(response: Response, name: string): StoredDataset {
    const dataset = readable(response).find((each) => nameOf(each) === name)
    if (!dataset) throw new ApiError(404, '测试集不存在')
    return dataset
  }

  return Router()
    .get('/datasets', ({ query }, response) => {
      const rows = readable(response).map(toRow).reverse()
      const { keyword, fix_status, ...paging } = ListQuery.parse(query)
      const found = rows.filter(
        (row) =>
          holds(keyword, String(row.dataset_id), String(row.compare_id), row.file1_name, row.file2_name) &&
          (!fix_status || row.fix_status === fix_status),
      )
      return answer(response, pageOf(found, paging))
    })
    .get('/datasets/:id', ({ params }, response) => {
      const dataset = find(response, params.id)
      const { differences, pageInfo } = datasets.result(dataset)
      return answer(response, {
        ...toRow(dataset),
        status: Status.DONE,
        diff_count: differences.length,
        file1_page_info: pageInfo[0],
        file2_page_info: pageInfo[1],
        fix_results: fixResultsOf(dataset),
      })
    })
    .get('/datasets/:id/data', ({ params }, response) =>
      answer(response, { result: datasets.result(find(response, params.id)).differences }),
    )
    .get('/datasets/:id/files/:side/download_pdf', ({ params }, response) => {
      const [dataset, file] = [find(response, params.id), FILES.get(params.side)]
      if (!file) throw new ApiError(404, '文件不存在')
      sendStored(response, datasets.filePath(dataset, file), 'pdf')
    })
}
