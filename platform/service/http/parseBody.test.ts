import { expect, test } from 'vitest'
import { parseBody } from './parseBody'

const MANY = 100_001

test.each([
  { name: 'a long text full of signs', body: { text: '1,"[{\\",'.repeat(MANY) } },
  { name: "a result's differences", body: { diff_ids: Array(50_000).fill(1) } },
])('$name can be read', ({ body }) => {
  expect(parseBody(JSON.stringify(body))).toEqual(body)
})

test.each([
  { name: 'numbers', json: `[${Array(MANY).fill(0)}]` },
  { name: 'lists in lists', json: '['.repeat(MANY) + ']'.repeat(MANY) },
])('too many $name are refused unread', ({ json }) => {
  expect(() => parseBody(json)).toThrow('请求包含的数据过多')
})

test('values that are nested too deeply to be written again are refused', () => {
  const nested = (levels: number) => parseBody('['.repeat(levels) + ']'.repeat(levels))
  expect(() => nested(5000)).toThrow('请求内容无法读取')
  expect(nested(20)).toHaveLength(1)
})
