import { randomUUID } from 'node:crypto'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { RequestHandler } from 'express'
import multer from 'multer'
import { ApiError } from '../base/ApiError'
import { lengthFault } from '../base/Name'
import { flush } from '../storage/writeDurably'
import type { Access } from './Access'
import { answer } from './answer'

/** A form whose files have arrived. They are drafts: what the call does not move away is removed. */
export interface ReceivedForm {
  body: unknown
  files: Express.Multer.File[]
  /** A path for a further draft, a file or a folder. */
  newDraft(): string
}

/** A call that takes files. They arrive in `folder`; the answer is what `take` gives. */
export function receiveFiles(
  folder: string,
  limits: { files: number; sizeMB: number },
  take: (form: ReceivedForm, access: Access) => unknown,
): RequestHandler[] {
  const receive = multer({
    storage: multer.diskStorage({ destination: (_request, _file, use) => use(null, folder) }),
    limits: { files: limits.files, fileSize: limits.sizeMB * 1024 ** 2 },
    defParamCharset: 'utf8',
    // the pairs of a folder are named with their path
    preservePath: true,
    fileFilter(_request, { originalname }, accept) {
      const fault = lengthFault(originalname)
      if (fault) accept(new ApiError(400, `上传的文件含有${fault}`))
      else accept(null, true)
    },
  }).any()

  const handOver: RequestHandler = async (request, response) => {
    const files = Array.isArray(request.files) ? request.files : []
    const drafts = files.map(({ path }) => path)
    function newDraft() {
      const draft = join(folder, randomUUID())
      drafts.push(draft)
      return draft
    }
    let data: unknown
    try {
      await Promise.all(drafts.map(flush))
      data = await take({ body: request.body, files, newDraft }, response.locals.access)
    } finally {
      await Promise.all(drafts.map((draft) => rm(draft, { recursive: true, force: true, maxRetries: 5 })))
    }
    answer(response, data)
  }

  return [receive, handOver]
}

/** The file in this field of the form, unless it is empty. */
export function fileIn({ files }: ReceivedForm, field: string) {
  const file = files.find(({ fieldname }) => fieldname === field)
  return file?.size ? { name: file.originalname, path: file.path } : undefined
}
