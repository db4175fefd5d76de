import { linkSync, rmSync } from 'node:fs'
import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { Router } from 'express'
import { z } from 'zod'
import { ApiError, emptyUpload, wrongState } from '../base/ApiError'
import { ComparisonOptions } from '../base/ComparisonOptions'
import { Refusal } from '../documents/Refusal'
import type { Access } from '../http/Access'
import { answer } from '../http/answer'
import { type ReceivedForm, receiveFiles } from '../http/receiveFiles'
import type { ServiceContext } from '../ServiceContext'
import { Kind, nowInSeconds, Status, type StoredComparison } from '../storage/StoredComparison'
import { renameWhenFree } from '../storage/writeDurably'
import { matchFileNames } from './matchFileNames'

const FILES = [1, 2] as const
const Column = z.literal([0, 1]).default(0)

const Confirmation = z.object({
  config: ComparisonOptions.optional(),
  file_pairs: z.array(
    z.object({
      file1_path: z.string().optional(),
      file2_path: z.string().optional(),
      file1_column: Column,
      file2_column: Column,
      is_html_compare: z.boolean().optional(),
    }),
  ),
})

/** A folder comparison made from two archives: created, uploaded and unpacked, then confirmed pair by pair. */
export function archiveCalls({ comparisons, queue, config }: ServiceContext): Router {
  const limits = { files: 2, sizeMB: config.compressed_max_size_mb }
  const pairLimit = config.folder_file_limit

  const unpackedOf = (folder: StoredComparison) => comparisons.path(folder, 'unpacked')

  function awaitingArchives(access: Access, id: string) {
    const folder = access.comparison(id, 'change')
    const isWaiting = folder.status === Status.AWAIT_UPLOAD && comparisons.pairsOf(folder.id).length === 0
    if (!folder.is_compressed_folder || !isWaiting) throw wrongState()
    access.requireCreation('FOLDER')
    return folder
  }

  async function unpack({ originalname: name, path }: Express.Multer.File, draft: string) {
    const { unpackArchive } = await import('./unpackArchive')
    try {
      return { name, files: await unpackArchive(path, draft, config) }
    } catch (error) {
      // an error without a type: the client would show that type's text in place of this one
      throw error instanceof Refusal ? new ApiError(400, `压缩包“${name}”无法使用：${error.message}`) : error
    }
  }

  async function storeArchives({ body, files: uploads, newDraft }: ReceivedForm, access: Access) {
    const { folder_id } = z.object({ folder_id: z.string() }).parse(body)
    awaitingArchives(access, folder_id)
    if (uploads.length < 2) throw emptyUpload()
    const draft = newDraft()
    await mkdir(draft)
    const file1 = await unpack(uploads[0], draft)
    const file2 = await unpack(uploads[1], draft)
    const [left, right] = [file1, file2].map((side) =>
      side.files.flatMap((file) => (file.export_file ? file.name : [])),
    )

    // asked again: meanwhile the folder may have been removed, or have got other archives
    const folder = awaitingArchives(access, folder_id)
    rmSync(unpackedOf(folder), { recursive: true, force: true, maxRetries: 5 })
    renameWhenFree(draft, unpackedOf(folder))
    comparisons.update(folder, {
      status: Status.AWAIT_MATCHED,
      name1: file1.name,
      name2: file2.name,
      upload_at: nowInSeconds(),
      archives: { file1, file2, matches: matchFileNames(left, right) },
    })
  }

  async function confirm(folder: StoredComparison, { config, file_pairs }: z.infer<typeof Confirmation>) {
    const { archives } = folder
    if (!archives) throw wrongState()
    if (file_pairs.length === 0) throw new ApiError(400, '没有可比对的文档对')
    // one document may be in several pairs, so the number of documents doesn't limit theirs
    if (file_pairs.length > pairLimit) throw new ApiError(400, `一次最多比对 ${pairLimit} 对文档`)
    const documents = file_pairs.map((pair) =>
      FILES.map((file) => {
        const found = archives[`file${file}`].files.find(({ export_file }) => export_file === pair[`file${file}_path`])
        if (!found?.export_file) throw new ApiError(400, '所选文档不在压缩包中，或因类型、大小未被解压')
        return { name: found.name, path: join(unpackedOf(folder), found.export_file) }
      }),
    )

    // takes away what a confirmation that was cut off left behind
    for (const pair of comparisons.pairsOf(folder.id)) comparisons.remove(pair)
    for (const [index, { file1_column, file2_column, is_html_compare }] of file_pairs.entries()) {
      const [left, right] = documents[index]
      const pair = comparisons.create({ uid: folder.uid, parent: folder.id, name1: left.name, name2: right.name })
      // a link costs no time however large the document, and one document may be in several pairs
      linkSync(left.path, comparisons.filePath(pair, 1))
      linkSync(right.path, comparisons.filePath(pair, 2))
      const columns = { file1: { column: file1_column }, file2: { column: file2_column } }
      queue.add(pair, { config: { ...config, ...columns, is_html_compare } })
    }
    // from here on the folder is as far as its pairs are, like every other
    comparisons.update(folder, { status: Status.AWAIT_UPLOAD, archives: undefined })
    await rm(unpackedOf(folder), { recursive: true, force: true, maxRetries: 5 })
  }

  return Router()
    .post('/compare/folder/compressed', (_request, response) => {
      const { access } = response.locals
      access.requireCreation('FOLDER')
      const { id } = comparisons.create({ uid: access.account.id, type: Kind.FOLDER, is_compressed_folder: true })
      return answer(response, { id })
    })
    .post('/compare/folder/compressed/upload', receiveFiles(comparisons.incoming, limits, storeArchives))
    .post('/compare/folder/compressed/:id', async ({ params, body }, response) => {
      const { access } = response.locals
      const folder = access.comparison(params.id, 'change')
      access.requireCreation('FOLDER')
      await confirm(folder, Confirmation.parse(body))
      return answer(response)
    })
}
