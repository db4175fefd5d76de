import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex } from '@noble/hashes/utils.js'

const SLICE_BYTES = 2 * 1024 ** 2

/** The MD5 digest in hexadecimal. Read a slice at a time, so a large file neither fills the memory nor holds the page up. */
export async function computeFileHash(file: Blob, chunkSize = SLICE_BYTES): Promise<string> {
  const digest = md5.create()
  for (let start = 0; start < file.size; start += chunkSize) {
    digest.update(new Uint8Array(await file.slice(start, start + chunkSize).arrayBuffer()))
  }
  return bytesToHex(digest.digest())
}
