import { gcm } from '@noble/ciphers/aes.js'
import { concatBytes, randomBytes } from '@noble/ciphers/utils.js'

const VECTOR_LENGTH = 12

/** A random initialisation vector, then the AES-GCM cipher text with its tag. Key strings have 16, 24 or 32 bytes. */
export class GCM {
  encrypt(text: string, key: string): Uint8Array {
    const encoder = new TextEncoder()
    const vector = randomBytes(VECTOR_LENGTH)
    return concatBytes(vector, gcm(encoder.encode(key), vector).encrypt(encoder.encode(text)))
  }

  /** Throws on a wrong key or damaged bytes. */
  decrypt(bytes: Uint8Array, key: string): string {
    const cipher = gcm(new TextEncoder().encode(key), bytes.slice(0, VECTOR_LENGTH))
    return new TextDecoder().decode(cipher.decrypt(bytes.subarray(VECTOR_LENGTH)))
  }
}
