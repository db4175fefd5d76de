import { expect, test } from 'vitest'
import { attachmentName } from './downloadFileByBlob'

test.each([
  ['attachment; filename=%E7%94%B2%20filename=2.pdf', '甲 filename=2.pdf'],
  ['attachment; filename="a b.pdf"; size=3', 'a b.pdf'],
  ['attachment; filename=100%.pdf', '100%.pdf'],
  ['inline', ''],
])('%s names "%s"', (header, name) => {
  expect(attachmentName(header)).toBe(name)
})
