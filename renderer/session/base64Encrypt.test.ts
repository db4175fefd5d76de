/*
 * Checks `base64Encrypt` against fixed results for both of its encodings.
 */
import { expect, test } from 'vitest'
import { base64Encrypt } from './base64Encrypt'

test('a name goes out in the form that the server takes, a Chinese one as UTF-8', () => {
  // The inner Base64 is "YWJj"; reversed, with its first and last characters appended, it is
  // "jJWYYj", which is encoded again.
  expect(base64Encrypt('abc')).toBe('akpXWVlq')
  expect(atob(base64Encrypt('李'))).toBe('O2p55O')
})
