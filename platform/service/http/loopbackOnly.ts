import type { RequestHandler } from 'express'
import { ApiError } from '../base/ApiError'

/** A foreign web site can point its own name at the loopback address; its requests still carry that name. */
export const loopbackOnly: RequestHandler = ({ hostname }, _response, next) => {
  if (!/^(127\.0\.0\.1|(.+\.)?localhost)$/.test(hostname)) throw new ApiError(421, '本地服务只接受本机的请求')
  next()
}
