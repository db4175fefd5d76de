import express, { type RequestHandler } from 'express'
import { Crypt } from '@/session/cipher/Crypt'
import { ApiError, ErrorType } from '../base/ApiError'
import type { ServiceContext } from '../ServiceContext'

/** With `http_secure_map`, PUT and DELETE arrive as POST on the path followed by "/put" or "/delete". */
const untunnel: RequestHandler = (request, _response, next) => {
  const [, path, method, query] = /^([^?]*)\/(put|delete)(\?.*)?$/.exec(request.url) ?? []
  if (method && request.method === 'POST') {
    request.method = method.toUpperCase()
    request.url = path + (query ?? '')
  }
  next()
}

/** Undoes what the client's request layer did, so that a call finds its method and a parsed `body`. */
export function readRequest({ config, dataKey }: ServiceContext): RequestHandler[] {
  const crypt = new Crypt(dataKey)

  function parse(bytes: Buffer, enciphered: boolean): unknown {
    try {
      return enciphered ? crypt.decrypt(bytes, dataKey) : JSON.parse(bytes.toString())
    } catch {
      throw new ApiError(400, '请求内容无法读取', ErrorType.BAD_PARAMETER)
    }
  }

  const readBytes = express.raw({
    type: ({ headers }) => !headers['content-type']?.startsWith('multipart/'),
    limit: '8mb',
  })

  const decipher: RequestHandler = (request, response, next) => {
    const bytes: Buffer | undefined = request.body
    // most editions encipher the sign-in form without saying so in a header
    const isSignInCipher = request.path === '/login' && !/^\{\s*"(name|password)"/.test(String(bytes))
    const body = bytes?.length ? parse(bytes, isSignInCipher || 'x-binary-key' in request.headers) : {}
    // nothing, spelt out
    request.body = body ?? {}
    if (config.binary_json && !/login|crm|^\/config$/.test(request.path)) {
      response.locals.encipher = (body) => crypt.encrypt(body, dataKey)
    }
    next()
  }

  return [...(config.http_secure_map ? [untunnel] : []), readBytes, decipher]
}
