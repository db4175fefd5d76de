/*
 * Checks the body cipher from both sides: what the client enciphers must be readable by an
 * independent reference cipher and by a second `Crypt` in the server's place, and the other way
 * round. The tests also fix which answers are refused, how GCM mode frames its bytes, and which
 * implementation `loadCipher` puts behind `dataEncrypt` and `decryptResponseData`.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { gzipSync } from 'node:zlib'
import { DEFAULT_SETTINGS } from '@scripts/buildSettings'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { decipher, encipher } from '@tests/session/referenceCipher'
import { stubLocation } from '@tests/session/stubLocation'
import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, test } from 'vitest'
import { dataEncrypt, decryptResponseData, getXBinaryKey } from './bodyCipher'
import { Crypt } from './Crypt'
import { loadCipher } from './loadCipher'

const { MY_KEY, SECRET_KEY } = DEFAULT_SETTINGS

test('bodies of every fill count are understood by an independent cipher, both ways', () => {
  // An AES block has 16 bytes, so the fill count runs from 0 to 15 and comes round again as the
  // compressed text grows. 48 lengths go through that cycle about three times.
  for (let length = 0; length < 48; length++) {
    // no repeats, so that each character makes the compressed text longer
    const body = { text: `甲${Array.from({ length }, (_, index) => String.fromCharCode(40 + index)).join('')}` }
    expect(JSON.parse(decipher(dataEncrypt(body), MY_KEY))).toEqual(body)
    expect(decryptResponseData(encipher(JSON.stringify(body), MY_KEY))).toEqual(body)
  }
})

test('an answer may be compressed as gzip, or be JSON text of JSON', () => {
  expect(decryptResponseData(encipher('{}', MY_KEY, gzipSync))).toEqual({})
  // The first parse gives the text {"a":1}, the second the object.
  expect(decryptResponseData(encipher('"{\\"a\\":1}"', MY_KEY))).toEqual({ a: 1 })
})

test('the header wraps the data key for whoever knows the wrapping key', () => {
  expect(decipher(Buffer.from(getXBinaryKey(), 'base64'), SECRET_KEY)).toBe(MY_KEY)
  const server = new Crypt(SECRET_KEY)
  // Both key strings of `server` are empty until this call sets them, so it has to come before an
  // `encrypt` or `decrypt` that names no key.
  server.decodeBinaryKey(getXBinaryKey())
  expect(server.decrypt(dataEncrypt([1]))).toEqual([1])
  expect(decryptResponseData(server.encrypt([2]))).toEqual([2])
})

// The cut block leaves a length that is no multiple of 16. The 48 bytes are whole blocks, so there
// the refusal has to come after the block cipher, from the incomplete zlib stream.
test.each([
  { name: 'another key', bytes: encipher('{}', SECRET_KEY) },
  { name: 'a cut block', bytes: encipher('{}', MY_KEY).subarray(1) },
  { name: 'missing blocks', bytes: encipher(JSON.stringify([...Array(99).keys()]), MY_KEY).subarray(0, 48) },
  { name: 'no bytes', bytes: new Uint8Array() },
  { name: 'a text that is no JSON', bytes: encipher('ok', MY_KEY) },
])('an answer is refused for $name', ({ bytes }) => {
  expect(() => decryptResponseData(bytes)).toThrow()
})

test('mode gcm never repeats itself and notices a changed byte', () => {
  // GCM mode pads the key to 32 characters, so the calls name `secretKey` and not "short".
  const crypt = new Crypt('short', 'gcm')
  const bytes = crypt.encrypt('ok', crypt.secretKey)
  // Vector, the two bytes of "ok", tag.
  expect(bytes).toHaveLength(12 + 2 + 16)
  expect(bytes).not.toEqual(crypt.encrypt('ok', crypt.secretKey))
  expect(crypt.decrypt(bytes, crypt.secretKey)).toBe('ok')
  // The vector fills bytes 0 to 11, so 13 is the second byte of the cipher text.
  bytes[13] ^= 1
  expect(() => crypt.decrypt(bytes, crypt.secretKey)).toThrow()
})

test('a compiled module takes over once it is initialised; the script build serves when it cannot be loaded', async () => {
  const pages = temporaryFolder()
  mkdirSync(join(pages, 'static/wasm'), { recursive: true })
  writeFileSync(
    join(pages, 'static/wasm/compiled.mjs'),
    `let text
    export default async () => { text = '["compiled"]' }
    export class Crypt { decrypt = () => text }`,
  )
  // The closing slash makes the temporary folder the page's root, below which static/wasm is
  // found.
  stubLocation(`${pathToFileURL(pages)}/`)
  setBuildSettings({ APP_CIPHER_MODULE: 'compiled.mjs' })
  await loadCipher()
  expect(decryptResponseData(new Uint8Array())).toEqual(['compiled'])

  setBuildSettings({ APP_CIPHER_MODULE: 'missing.js' })
  await loadCipher()
  // The compiled class above has no `encrypt`, so this passes only when the script build has taken
  // its place.
  expect(decipher(dataEncrypt({}), MY_KEY)).toBe('{}')
})
