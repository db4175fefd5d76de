/*
 * Takes in pictures and serves them, as two routers that can be mounted on different sides of a
 * session check. An upload is held in memory, judged by its leading bytes and stored through
 * `maker.addImage`. The name in the answer is what the GET route takes as `object_name`.
 */
import { extname } from 'node:path'
import { type RequestHandler, Router } from 'express'
import multer, { MulterError } from 'multer'
import { ApiError } from '../base/ApiError'
import { answerBare, sendStored } from '../http/answer'
import type { ServiceContext } from '../ServiceContext'

const LIMIT_MB = 10

/** A picture's kind, by its first bytes: name and type of an upload are only what its sender says. */
function imageKind(bytes: Buffer): 'png' | 'jpg' | undefined {
  // Eight bytes give 16 hex digits. PNG needs all of them to match, JPEG only the first six. A
  // shorter file gives a shorter string and so no kind.
  const start = bytes.toString('hex', 0, 8)
  if (start === '89504e470d0a1a0a') return 'png'
  return start.startsWith('ffd8ff') ? 'jpg' : undefined
}

const receiveImage: RequestHandler = (request, response, next) =>
  multer({ limits: { files: 1, fileSize: LIMIT_MB * 1024 ** 2 } }).single('file')(
    request,
    response,
    (error: unknown) => {
      // Multer's error for size becomes a 413 with a readable message. Any other error, or
      // `undefined` after success, goes on to `next` as it came.
      const isTooLarge = error instanceof MulterError && error.code === 'LIMIT_FILE_SIZE'
      next(isTooLarge ? new ApiError(413, `图片不能超过 ${LIMIT_MB} MB`) : error)
    },
  )

export const imageUploadCall = ({ maker }: ServiceContext) =>
  Router().post('/image', receiveImage, ({ file }, response) => {
    // `kind` is undefined both without a file and for unknown bytes, so one 400 covers the two
    // cases.
    const kind = file && imageKind(file.buffer)
    if (!file || !kind) throw new ApiError(400, '文件不是JPEG或PNG图片')
    answerBare(response, { name: maker.addImage(file.buffer, kind) })
  })

/** Serves pictures. Pages load them anonymously, and the desktop client's from another origin. */
export const imageCall = ({ maker }: ServiceContext) =>
  Router().get('/image', ({ query }, response) => {
    const name = String(query.object_name)
    const path = maker.imagePath(name)
    if (!path) throw new ApiError(404, '图片不存在')
    response.set({ 'Access-Control-Allow-Origin': '*', 'X-Content-Type-Options': 'nosniff' })
    sendStored(response, path, extname(name))
  })
