import type { Request, RequestHandler } from 'express'
import multer from 'multer'

/** Lets a form's files arrive in `folder`. Whoever answers the call moves or removes them. */
export function receiveFiles(folder: string, { files, sizeMB }: { files: number; sizeMB: number }): RequestHandler {
  return multer({
    storage: multer.diskStorage({ destination: (_request, _file, use) => use(null, folder) }),
    limits: { files, fileSize: sizeMB * 1024 ** 2 },
    defParamCharset: 'utf8',
    // the pairs of a folder are named with their path
    preservePath: true,
  }).any()
}

export const uploadsOf = ({ files }: Request) => (Array.isArray(files) ? files : [])
