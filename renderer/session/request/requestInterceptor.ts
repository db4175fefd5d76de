import { dataEncrypt } from '../cipher/bodyCipher'
import { sessionState } from '../sessionLinks'
import { isDemoBase } from './addresses'
import { encipheredBodyHeaders, isEncipheredPath, mergeHeaders, ptokenParams, sessionHeaders } from './sessionHeaders'
import type { RequestOptions } from './types'

/** The request as it goes out: with the session's tokens, tunnelled and enciphered as the server is configured. */
export function requestInterceptor(given: RequestOptions): RequestOptions {
  let options: RequestOptions = { ...given, headers: mergeHeaders(given.headers, sessionHeaders()) }
  if (sessionState().config.http_secure_map) options = tunnel(options)
  if (options.data != null && !(options.data instanceof FormData) && isEncipheredPath(options.url)) {
    options.headers = mergeHeaders(options.headers, encipheredBodyHeaders())
    options.data = dataEncrypt(options.data)
  }
  const granted = ptokenParams()
  if (granted) options.params = { ...options.params, ...granted }
  if (isDemoBase(options.baseURL)) options.params = { noCache: Date.now() }
  return options
}

/** Some customers' gateways let only GET and POST through. */
function tunnel(options: RequestOptions): RequestOptions {
  const method = options.method?.toLowerCase()
  if (method !== 'put' && method !== 'delete') return options
  return { ...options, method: 'POST', url: options.url.replace(/\?|$/, `/${method}$&`) }
}
