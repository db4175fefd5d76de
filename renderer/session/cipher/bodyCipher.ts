import { env } from '@/base/env'
import { uint8ArrayToBase64 } from './base64'
import { createCipher } from './loadCipher'

/** On a request it carries the wrapped data key; on an answer its presence says that the body is enciphered. */
export const BINARY_KEY_HEADER = 'x-binary-key'

function keySetting(name: 'MY_KEY' | 'SECRET_KEY'): string {
  const key = env(name)
  if (!key) throw new Error(`The build setting ${name} is not set`)
  return key
}

/** Enciphers a request body with the data key. */
export function dataEncrypt(body: unknown): Uint8Array {
  const key = keySetting('MY_KEY')
  return createCipher(key).encrypt(typeof body === 'string' ? body : JSON.stringify(body), key)
}

/** The data key, enciphered with the wrapping key. */
export function getXBinaryKey(): string {
  const wrappingKey = keySetting('SECRET_KEY')
  return uint8ArrayToBase64(createCipher(wrappingKey).encrypt(keySetting('MY_KEY'), wrappingKey))
}

/** The JSON value of an enciphered answer. Throws when it cannot be deciphered or is not JSON. */
export function decryptResponseData(bytes: Uint8Array): unknown {
  const key = keySetting('MY_KEY')
  const plain = createCipher(key).decrypt(bytes, key)
  // The compiled cipher leaves the parsing to its caller.
  return typeof plain === 'string' ? JSON.parse(plain) : plain
}
