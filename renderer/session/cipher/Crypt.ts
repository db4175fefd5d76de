import { base64ToUint8Array, uint8ArrayToBase64 } from './base64'
import { CBC } from './CBC'
import { GCM } from './GCM'

const GCM_KEY_LENGTH = 32

/** The script build of the body cipher. It knows no settings and no page, so a server can use it too. */
export class Crypt {
  readonly secretKey: string
  /** The key strings used when a call names none; set by `decodeBinaryKey`. */
  encryptKey = ''
  decryptKey = ''
  readonly modeOfOperation = { cbc: new CBC(), gcm: new GCM() }

  constructor(
    key: string,
    readonly mode: 'cbc' | 'gcm' = 'cbc',
  ) {
    this.secretKey = mode === 'gcm' ? key.slice(0, GCM_KEY_LENGTH).padEnd(GCM_KEY_LENGTH, '\0') : key
  }

  /** Enciphers a text as it is, anything else as JSON text. */
  encrypt(data: unknown, key = this.encryptKey): Uint8Array {
    return this.modeOfOperation[this.mode].encrypt(typeof data === 'string' ? data : JSON.stringify(data), key)
  }

  /** The JSON value of the plaintext, or the plaintext itself when it is not JSON. */
  decrypt(bytes: Uint8Array, key = this.decryptKey): unknown {
    const text = this.modeOfOperation[this.mode].decrypt(bytes, key)
    try {
      return JSON.parse(text)
    } catch {
      return text
    }
  }

  /** Wraps a data key for the header "x-binary-key". */
  encodeBinaryKey(keyword: string): string {
    return uint8ArrayToBase64(this.encrypt(keyword, this.secretKey))
  }

  /** Unwraps a data key and keeps it for later calls. */
  decodeBinaryKey(value: string, updateEncryptKey = true): void {
    this.decryptKey = this.modeOfOperation[this.mode].decrypt(base64ToUint8Array(value), this.secretKey)
    if (updateEncryptKey) this.encryptKey = this.decryptKey
  }
}
