import { extname } from 'node:path'
import type { Response } from 'express'

declare module 'express-serve-static-core' {
  interface Locals {
    /** Present when the answer to this request is to be enciphered. */
    encipher?: (body: object) => Uint8Array
  }
}

/** Sends an answer as it is, for the few calls that have no envelope, or one of their own. */
export function answerBare(response: Response, body: object): void {
  const { encipher } = response.locals
  const bytes = encipher ? encipher(body) : JSON.stringify(body)
  if (encipher) response.setHeader('x-binary-key', '1')
  // exactly this type, without a charset: the client tells a failure from a file by it
  response.setHeader('Content-Type', 'application/json').setHeader('Cache-Control', 'no-store')
  response.end(bytes)
}

export function answer(response: Response, data: unknown = null): void {
  answerBare(response, { status: 'ok', data })
}

/** A refusal that is an expected turn of events, and so travels with status 200. */
export function refuse(response: Response, message: string, type?: number): void {
  answerBare(response, { status: 'error', type, message })
}

/** Makes the answer a download. */
export function attachAs(response: Response, name: string): Response {
  return response.setHeader('Content-Disposition', `attachment; filename=${encodeURIComponent(name)}`)
}

/** Sends a file that was made for this request as a download. Its name gives its type. */
export function sendMade(response: Response, name: string, bytes: Uint8Array): void {
  attachAs(response, name).type(extname(name)).send(bytes)
}

/** Sends a stored file, answering HEAD and byte ranges too. */
export function sendStored(response: Response, path: string, type = 'application/octet-stream'): void {
  response.type(type).setHeader('Cache-Control', 'private, no-cache')
  response.sendFile(path, { dotfiles: 'allow', cacheControl: false })
}
