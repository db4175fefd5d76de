import { uint8ArrayToBase64 } from '@/session/cipher/base64'

/** The form in which KELPRA's server takes a user's origin id. It has no key and hides nothing. */
export function base64Encrypt(text: string): string {
  const isOneBytePerCharacter = [...text].every((character) => character.charCodeAt(0) <= 0xff)
  const inner = isOneBytePerCharacter ? btoa(text) : uint8ArrayToBase64(new TextEncoder().encode(text))
  return btoa([...inner].reverse().join('') + inner.slice(0, 1) + inner.slice(-1))
}
