import { expect, test } from 'vitest'
import { fetchBytesSync } from './fetchBytesSync'

test('a page gets every byte value unchanged', () => {
  const bytes = Uint8Array.from({ length: 256 }, (_, value) => value)
  expect(fetchBytesSync(URL.createObjectURL(new Blob([bytes])))).toEqual(bytes)
})
