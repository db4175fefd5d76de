import { z } from 'zod'
import { ApiError, wrongState } from '../base/ApiError'
import type { Access } from '../http/Access'
import { jsonField } from '../http/jsonField'
import type { ReceivedForm } from '../http/receiveFiles'
import type { ServiceContext } from '../ServiceContext'
import { nowInSeconds, Status } from '../storage/StoredComparison'
import { moveDurably } from '../storage/writeDurably'

const Meta = z.record(z.string(), z.union([z.string(), z.number(), z.null()]))

const UploadForm = z.object({
  project_id: z.string(),
  file_meta: jsonField(z.record(z.string(), Meta)),
  config: jsonField(
    z.object({ similar_threshold: z.number().min(0).max(100).optional(), use_rs_quenvar: z.boolean().optional() }),
  ),
})

/** The documents' places in the project: each against the baseline, or else against every other. */
function pairUp(count: number, hasBaseline: boolean): [number, number][] {
  const pairs: [number, number][] = []
  for (let left = 0; left < (hasBaseline ? 1 : count); left++) {
    for (let right = left + 1; right < count; right++) pairs.push([left, right])
  }
  return pairs
}

/** Takes the documents of a waiting project and queues its pairs. */
export function storeProjectUpload(
  { comparisons, jobs, config }: ServiceContext,
  { body, files: uploads }: ReceivedForm,
  access: Access,
): void {
  const form = UploadForm.parse(body)
  const project = access.project(form.project_id, 'change')
  if (project.status !== Status.AWAIT_UPLOAD) throw wrongState()
  access.requireCreation('SIMILARITY')

  const hasBaseline = project.repeatCheck.use_baseline
  const [baselines, others] = ['baseline_file', 'file'].map((field) =>
    uploads.filter(({ fieldname }) => fieldname === field),
  )
  const files = [...baselines, ...others]
  if (baselines.length !== Number(hasBaseline))
    throw new ApiError(400, hasBaseline ? '此项目需要 1 份基准文档' : '此项目没有设置基准文档')
  if (files.length < 2 || others.length > config.similarity_file_count_limit) {
    throw new ApiError(400, `查重文档须为 ${hasBaseline ? 1 : 2} 至 ${config.similarity_file_count_limit} 份`)
  }

  // takes away the pairs of an upload that a crash cut off
  for (const pair of comparisons.pairsOf(project.id)) comparisons.remove(pair)
  const documents = files.map(({ originalname: name }) => ({ name, meta: form.file_meta[name] }))
  for (const [place, { path }] of files.entries())
    moveDurably(path, comparisons.documentPath(project.id, place, documents[place].name))

  const shared = {
    uid: project.uid,
    parent: project.id,
    config: form.config,
    status: Status.QUEUED,
    ticket: jobs.nextTicket(),
  }
  for (const places of pairUp(files.length, hasBaseline)) {
    comparisons.create({ ...shared, places, name1: documents[places[0]].name, name2: documents[places[1]].name })
  }
  const repeatCheck = { ...project.repeatCheck, documents }
  comparisons.update(project, { status: Status.DONE, config: form.config, upload_at: nowInSeconds(), repeatCheck })
  jobs.wake()
}
