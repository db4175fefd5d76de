import type { ErrorRequestHandler, RequestHandler } from 'express'
import { MulterError } from 'multer'
import { ZodError } from 'zod'

/** The error types of the API. The client shows a text of its own for each. */
export const ErrorType = {
  NOT_SIGNED_IN: 100,
  NO_SUCH_USER: 101,
  ACCOUNT_EXPIRED: 102,
  WRONG_PASSWORD: 103,
  ACCOUNT_DISABLED: 107,
  NOT_PERMITTED: 108,
  BAD_PARAMETER: 210,
  WRONG_STATE: 212,
  EMPTY_UPLOAD: 300,
  UPLOAD_TOO_LARGE: 302,
  NO_SUCH_FILE: 305,
  NO_SUCH_COMPARISON: 400,
  NO_RESULT: 401,
  WRONG_SHARE_PASSWORD: 700,
  NO_SUCH_SHARE: 701,
  SHARE_EXPIRED: 702,
  SHARE_OF_FOLDER_PAIR: 703,
  BAD_ACCESS_TOKEN: 900,
  ACCESS_TOKEN_EXPIRED: 901,
  ACCESS_TOKEN_TOO_WEAK: 903,
  BAD_REFRESH_TOKEN: 905,
  BAD_CSRF_TOKEN: 911,
} as const

export class ApiError extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly type?: number,
  ) {
    super(message)
  }
}

export const wrongState = () => new ApiError(409, '资源状态不正确', ErrorType.WRONG_STATE)

export const emptyUpload = () => new ApiError(400, '上传文件不能为空', ErrorType.EMPTY_UPLOAD)

export const noSuchCall: RequestHandler = ({ method, path }) => {
  throw new ApiError(404, `本地服务没有这个接口：${method} ${path}`)
}

function toApiError(error: unknown): ApiError | undefined {
  if (error instanceof ApiError) return error
  if (error instanceof MulterError && error.code === 'LIMIT_FILE_SIZE') {
    return new ApiError(413, error.message, ErrorType.UPLOAD_TOO_LARGE)
  }
  if (error instanceof ZodError || error instanceof MulterError) {
    return new ApiError(400, error.message, ErrorType.BAD_PARAMETER)
  }
  // the framework's own refusals: a malformed address, a range beyond the file
  if (error instanceof Error && 'status' in error && typeof error.status === 'number') {
    return new ApiError(error.status, error.message)
  }
}

export function answerFailure(log: (line: string) => void): ErrorRequestHandler {
  return (error: unknown, request, response, _next) => {
    if (response.headersSent || request.socket.destroyed) return void response.destroy()
    const known = toApiError(error)
    if (!known) log(`${request.method} ${request.path} failed: ${error instanceof Error ? error.stack : error}`)
    const { status, type, message } = known ?? new ApiError(500, '服务器错误')
    response.removeHeader('Content-Disposition')
    response.status(status).setHeader('Content-Type', 'application/json')
    response.end(JSON.stringify({ type, message }))
  }
}
