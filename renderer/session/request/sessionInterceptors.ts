import { requestInterceptor } from './requestInterceptor'
import { responseErrorInterceptor } from './responseErrorInterceptor'
import { responseInterceptor } from './responseInterceptor'
import type { Interceptors } from './types'

/** The steps of every request to the comparison server, on either road. */
export const sessionInterceptors: Interceptors = { requestInterceptor, responseInterceptor, responseErrorInterceptor }
