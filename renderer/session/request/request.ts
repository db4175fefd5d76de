import { isDesktop } from '../isDesktop'
import { desktopRequest } from './desktopRequest'
import { sessionInterceptors } from './sessionInterceptors'
import type { RequestFunction, RequestOptions } from './types'
import { webHttp } from './webHttp'

export const desktopHttp: RequestFunction = <Body>(options: RequestOptions) =>
  desktopRequest<Body>(options, sessionInterceptors)

/** The one way to the comparison server: through the main process on the desktop, else by the browser. */
export const request: RequestFunction = <Body>(options: RequestOptions) =>
  isDesktop() ? desktopHttp<Body>(options) : webHttp<Body>(options)
