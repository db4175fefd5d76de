import { BINARY_KEY_HEADER, decryptResponseData } from '../cipher/bodyCipher'
import { isDemoBase } from './addresses'
import type { Answer } from './types'

export function contentType({ headers }: Pick<Answer, 'headers'>): string {
  return String(headers['content-type'] ?? '')
}

export function parseJsonBytes(bytes: Uint8Array): unknown {
  return JSON.parse(new TextDecoder().decode(bytes))
}

/** The value of an enciphered or JSON body; any other stays bytes. Rejects when it is not what it claims to be. */
export async function decodeBody(answer: Pick<Answer, 'data' | 'headers'> & Partial<Answer>): Promise<unknown> {
  const { data, headers, status, config } = answer
  const bytes = data instanceof Blob ? new Uint8Array(await data.arrayBuffer()) : data
  if (!(bytes instanceof Uint8Array)) return bytes
  if (BINARY_KEY_HEADER in headers) return decryptResponseData(bytes)
  // The demo's files have no extension, so whoever serves them cannot know that they are JSON.
  const isDemoFile = status === 200 && isDemoBase(config?.baseURL)
  return isDemoFile || contentType(answer).includes('application/json') ? parseJsonBytes(bytes) : bytes
}
