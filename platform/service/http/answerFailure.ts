import type { ErrorRequestHandler, RequestHandler } from 'express'
import { MulterError } from 'multer'
import { ZodError } from 'zod'
import { ApiError, ErrorType } from '../base/ApiError'
import { DISK_FULL, isDiskFull } from '../base/diskFull'
import { noSuchFile } from '../storage/ComparisonStore'

export const noSuchCall: RequestHandler = ({ method, path }) => {
  throw new ApiError(404, `本地服务没有这个接口：${method} ${path}`)
}

/** How the parser of forms tells what is wrong with one: in plain errors, which would pass for faults of ours. */
const FORM_FAULT = /^(Malformed|Unexpected end of|Multipart:|Missing Content-Type|Unsupported content type)/

function toApiError(error: unknown): ApiError | undefined {
  if (error instanceof ApiError) return error
  if (error instanceof MulterError && error.code === 'LIMIT_FILE_SIZE') {
    return new ApiError(413, error.message, ErrorType.UPLOAD_TOO_LARGE)
  }
  if (error instanceof ZodError) {
    // the first fault only: a body may have as many as it has values
    const [{ path, message }] = error.issues
    return new ApiError(400, [path.join('.'), message].filter(Boolean).join(': '), ErrorType.BAD_PARAMETER)
  }
  if (error instanceof MulterError) return new ApiError(400, error.message, ErrorType.BAD_PARAMETER)
  if (error instanceof Error && FORM_FAULT.test(error.message)) {
    return new ApiError(400, '上传的内容无法读取：文件名过长，或传输中断')
  }
  if (isDiskFull(error)) return new ApiError(507, DISK_FULL)
  // a stored file that is gone: the system's message tells where it lay
  if (error instanceof Error && 'status' in error && 'syscall' in error) return noSuchFile()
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
