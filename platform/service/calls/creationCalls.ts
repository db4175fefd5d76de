import { copyFile } from 'node:fs/promises'
import { Router } from 'express'
import { z } from 'zod'
import { matchFileNames } from '../archives/matchFileNames'
import { ApiError, emptyUpload, wrongState } from '../base/ApiError'
import { ComparisonOptions } from '../base/ComparisonOptions'
import { Name } from '../base/Name'
import { NO_OCR } from '../documents/Refusal'
import type { Access } from '../http/Access'
import { answer } from '../http/answer'
import { jsonField } from '../http/jsonField'
import { fileIn, type ReceivedForm, receiveFiles } from '../http/receiveFiles'
import type { ServiceContext } from '../ServiceContext'
import { type FileNumber, Kind, nowInSeconds, Status } from '../storage/StoredComparison'
import { flush, moveDurably } from '../storage/writeDurably'

const UploadForm = z.object({
  cmp_id: z.string().optional(),
  parent: z.string().optional(),
  name: Name.optional(),
  /** A file of an earlier comparison: "12-121" is its comparison and its id. */
  file1_id: z.string().optional(),
  file2_id: z.string().optional(),
  config: jsonField(ComparisonOptions),
})
type UploadForm = z.infer<typeof UploadForm>

/** Creating, starting anew and removing comparisons. */
export function creationCalls({ comparisons, queue, config }: ServiceContext): Router {
  const limits = { files: 2, sizeMB: config.max_file_size_mb }
  /** How many pairs a folder may have: as if each document of both sides had one of its own. */
  const pairLimit = 2 * config.folder_file_limit
  // every name is measured against every other one; the client lets in one file more than it says
  const Names = z.array(Name).max(config.folder_file_limit + 1)

  async function takeDocument(received: ReceivedForm, access: Access, form: UploadForm, file: FileNumber) {
    const upload = fileIn(received, `file${file}`)
    if (upload) return upload
    const earlier = form[`file${file}_id`]
    if (!earlier) throw emptyUpload()
    const { name, path } = access.file(earlier.replace(/^\d+-/, ''))
    const draft = received.newDraft()
    await copyFile(path, draft)
    await flush(draft)
    return { name, path: draft }
  }

  function comparisonFor(access: Access, { cmp_id, parent }: UploadForm) {
    if (cmp_id) {
      const comparison = access.comparison(cmp_id, 'change')
      if (comparison.type !== Kind.PAIR || comparison.task || comparison.status !== Status.AWAIT_UPLOAD)
        throw wrongState()
      access.requireCreation('FILE')
      return comparison
    }
    const folder = parent && Number(parent) > 0 ? access.comparison(parent, 'change') : undefined
    if (folder && (folder.type !== Kind.FOLDER || folder.is_compressed_folder)) throw wrongState()
    // to run a folder again or remove it is one call, which has to write for each of its pairs
    if (folder && comparisons.pairsOf(folder.id).length >= pairLimit) {
      throw new ApiError(400, `一个文件夹最多比对 ${pairLimit} 对文档`)
    }
    access.requireCreation(folder ? 'FOLDER' : 'FILE')
    return comparisons.create(folder ? { parent: folder.id, uid: folder.uid } : { uid: access.account.id })
  }

  async function storeUpload(received: ReceivedForm, access: Access) {
    const form = UploadForm.parse(received.body)
    const left = await takeDocument(received, access, form, 1)
    const right = await takeDocument(received, access, form, 2)
    const comparison = comparisonFor(access, form)
    moveDurably(left.path, comparisons.filePath(comparison, 1, left.name))
    moveDurably(right.path, comparisons.filePath(comparison, 2, right.name))
    const names = { name: form.name ?? comparison.name, name1: left.name, name2: right.name }
    queue.add(comparison, { ...names, config: form.config, upload_at: nowInSeconds() })
    return { id: comparison.id }
  }

  return Router()
    .post('/compares/new', ({ body }, response) => {
      const fields = z.object({ name: Name.optional() }).parse(body)
      const { access } = response.locals
      access.requireCreation('FILE')
      return answer(response, { id: comparisons.create({ ...fields, uid: access.account.id }).id })
    })
    .post('/compare', receiveFiles(comparisons.incoming, limits, storeUpload))
    .post('/compare/file-relation', ({ body }, response) =>
      answer(response, { matches: matchFileNames(Names.parse(body.file1), Names.parse(body.file2)) }),
    )
    .post('/compare/create-folder', ({ body }, response) => {
      const form = z.object({ folder1: Name, folder2: Name, name: Name.optional() }).parse(body)
      const { access } = response.locals
      access.requireCreation('FOLDER')
      const { id } = comparisons.create({
        uid: access.account.id,
        type: Kind.FOLDER,
        name: form.name,
        name1: form.folder1,
        name2: form.folder2,
      })
      return answer(response, { id })
    })
    .post('/tasks/projects/compare/:id/folder', ({ params, body }, response) => {
      const form = z.object({ folder1_name: Name, folder2_name: Name }).parse(body)
      const comparison = response.locals.access.comparison(params.id, 'change')
      // a comparison that was made beforehand learns only now that its documents come as folders
      const isWaitingPair = comparison.type === Kind.PAIR && comparison.status === Status.AWAIT_UPLOAD
      // a task's pair belongs to everybody and has to stay a pair
      if (comparison.task || (comparison.type !== Kind.FOLDER && !isWaitingPair)) throw wrongState()
      response.locals.access.requireCreation('FOLDER')
      comparisons.update(comparison, { type: Kind.FOLDER, name1: form.folder1_name, name2: form.folder2_name })
      return answer(response)
    })
    .post('/launch-compare/:id', ({ params, query, body }, response) => {
      const { access } = response.locals
      const comparison = access.comparison(params.id, 'change')
      const pairs = comparison.type === Kind.PAIR ? [comparison] : comparisons.pairsOf(comparison.id)
      if (pairs.length === 0 || pairs.some(({ status }) => status === Status.AWAIT_UPLOAD)) throw wrongState()
      access.requireRerun(pairs[0])
      if (Number(query.force_ocr)) throw new ApiError(409, NO_OCR)
      const chosen = ComparisonOptions.nullish().parse(body.config)
      for (const pair of pairs) queue.add(pair, { config: chosen ?? pair.config })
      return answer(response)
    })
    .post('/compares/check-difference', (_request, response) => answer(response))
    .post('/compares/:id', ({ params }, response) => {
      const comparison = response.locals.access.comparison(params.id, 'change')
      // a task has its own way to give up a pair
      if (comparison.task) throw wrongState()
      comparisons.remove(comparison)
      return answer(response)
    })
}
