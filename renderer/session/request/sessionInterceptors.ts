import { currentSender } from './renewSession'
import { requestInterceptor } from './requestInterceptor'
import { responseErrorInterceptor } from './responseErrorInterceptor'
import { responseInterceptor } from './responseInterceptor'
import type { Interceptors } from './types'

/** The steps of one request to the comparison server that begins now, on either road. */
export function sessionInterceptors(): Interceptors {
  const sender = currentSender()
  return {
    requestInterceptor,
    responseInterceptor,
    responseErrorInterceptor: (error) => responseErrorInterceptor(error, sender),
  }
}
