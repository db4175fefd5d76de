import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, test } from 'vitest'
import { jp, t, zh_CN } from './index'

test.each([
  { language: undefined, key: '比对文档类型:', shown: '比对文档类型：' },
  { language: undefined, key: '第{num}页', values: { num: 3 }, shown: '第3页' },
  { language: 'jp', key: '第{num}页', values: { num: 0 }, shown: '第0ページ' },
  { language: 'jp', key: '上传中...', shown: 'アップロード中...' },
  { language: 'jp', key: '没有条目', shown: '没有条目' },
  { language: 'jp', key: 'constructor', shown: 'constructor' },
  { language: 'fr', key: '比对文档类型:', shown: '比对文档类型:' },
  { language: 'jp', key: '确认删除文件：{name}', values: { name: '$& {name}' }, shown: '确认删除文件：$& {name}' },
])('$key in $language shows $shown', ({ language, key, values, shown }) => {
  setBuildSettings({ APP_LANGUAGE: language })
  expect(t(key, values)).toBe(shown)
})

test('every translation keeps the placeholders of its key', () => {
  const placeholders = (text: string) => String(text.match(/\{\w+\}/g)?.sort())
  const entries = [...Object.entries(zh_CN), ...Object.entries(jp)]
  expect(entries.filter(([key, value]) => placeholders(key) !== placeholders(value))).toEqual([])
})
