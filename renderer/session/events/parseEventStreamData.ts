import { base64ToUint8Array } from '../cipher/base64'
import { decryptResponseData } from '../cipher/bodyCipher'

/** The value of one payload: JSON text, or Base64 of an enciphered body. Throws when it is neither. */
export function parseEventStreamData(text: string, shouldDecrypt: boolean, allowDecryptFallback: boolean): unknown {
  if (shouldDecrypt || allowDecryptFallback) {
    try {
      return decryptResponseData(base64ToUint8Array(text))
    } catch (failure) {
      if (shouldDecrypt) throw failure
    }
  }
  return JSON.parse(text)
}

/** Reads an event's payload; null for one that cannot be read, since one bad event must not end the stream. */
export function readPayload(text: string, shouldDecrypt: boolean, allowDecryptFallback: boolean): unknown {
  try {
    return parseEventStreamData(text, shouldDecrypt, allowDecryptFallback)
  } catch {
    // The parser's own message would quote the payload.
    console.warn('Skipped an event whose payload could not be read')
    return null
  }
}
