import type { RequestHandler } from 'express'
import { ApiError } from '../base/ApiError'

/** Refuses foreign web sites: one can point its own name at the loopback address, but its requests still carry that. */
export const loopbackOnly: RequestHandler = ({ hostname }, _response, next) => {
  if (!/^(127\.0\.0\.1|(.+\.)?localhost)$/.test(hostname)) throw new ApiError(421, '本地服务只接受本机的请求')
  next()
}
