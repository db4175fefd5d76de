import { cbc } from '@noble/ciphers/aes.js'
import { decompressSync, zlibSync } from 'fflate'
import { BLOCK_SIZE, makePaddingBytes } from './makePaddingBytes'

/**
 * The format of enciphered bodies. Under AES-128-CBC lie: the number of fill bytes as one hexadecimal digit,
 * the zlib stream of the UTF-8 text, the fill bytes.
 */
export class CBC {
  encrypt(text: string, key: string): Uint8Array {
    const compressed = zlibSync(new TextEncoder().encode(text))
    const framed = new Uint8Array(1 + compressed.length)
    framed.set(compressed, 1)
    const plain = makePaddingBytes(framed)
    plain[0] = (plain.length - framed.length).toString(16).charCodeAt(0)
    return this.#aes(key).encrypt(plain)
  }

  /** Throws on a wrong key or damaged bytes. */
  decrypt(bytes: Uint8Array, key: string): string {
    return new TextDecoder().decode(decompressSync(this.decipher(bytes, key)))
  }

  /** The text's zlib stream, for whoever has to limit what it may grow to. */
  decipher(bytes: Uint8Array, key: string): Uint8Array {
    const plain = this.#aes(key).decrypt(bytes)
    const fill = Number.parseInt(String.fromCharCode(plain[0]), 16)
    if (Number.isNaN(fill)) throw new Error('The body was enciphered with another key, or is damaged')
    return plain.subarray(1, plain.length - fill)
  }

  /** Key bytes from the start of the key string, initialisation vector from its end, backwards. */
  getComputeKeys(key: string): [key: Uint8Array, initialisationVector: Uint8Array] {
    const reversed = [...key].reverse().join('')
    return [makePaddingBytes(key.slice(0, BLOCK_SIZE)), makePaddingBytes(reversed.slice(0, BLOCK_SIZE))]
  }

  #aes(key: string) {
    return cbc(...this.getComputeKeys(key), { disablePadding: true })
  }
}
