import { inflateSync } from 'node:zlib'
import express, { type RequestHandler } from 'express'
import { CBC } from '@/session/cipher/CBC'
import { Crypt } from '@/session/cipher/Crypt'
import type { ServiceContext } from '../ServiceContext'
import { parseBody, unreadable } from './parseBody'

/** The longest body, in bytes, before and after it is unpacked. */
const BODY_LIMIT = 8 * 1024 ** 2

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

  function decipher(bytes: Buffer): Buffer {
    try {
      return inflateSync(new CBC().decipher(bytes, dataKey), { maxOutputLength: BODY_LIMIT })
    } catch {
      throw unreadable()
    }
  }

  const readBytes = express.raw({
    type: ({ headers }) => !headers['content-type']?.startsWith('multipart/'),
    limit: BODY_LIMIT,
  })

  const readBody: RequestHandler = (request, response, next) => {
    const bytes: Buffer | undefined = request.body
    // most editions encipher the sign-in form without saying so in a header
    const isSignInCipher = request.path === '/login' && !/^\{\s*"(name|password)"/.test(String(bytes))
    const isEnciphered = isSignInCipher || 'x-binary-key' in request.headers
    const body = bytes?.length ? parseBody(String(isEnciphered ? decipher(bytes) : bytes)) : {}
    // a body that says `null` says nothing, like an empty one
    request.body = body ?? {}
    if (config.binary_json && !/login|crm|^\/config$/.test(request.path)) {
      response.locals.encipher = (body) => crypt.encrypt(body, dataKey)
    }
    next()
  }

  return [...(config.http_secure_map ? [untunnel] : []), readBytes, readBody]
}
