import { expect, test } from 'vitest'
import { formateStrapiContent } from './formateStrapiContent'

test.each([
  {
    name: 'front matter',
    content: '---\nversion: 2.10.1\ndate:2024-1-5\n---\n# 新',
    version: '2.10.1',
    html: '<h1>新</h1>',
  },
  { name: 'none', content: '*快*', html: '<p><em>快</em></p>' },
  { name: 'links go with their text', content: 'a[1](x)b[2](y)c ![图](z)', html: '<p>abc !</p>' },
  { name: 'a bare address is not made a link', content: '见 https://a.example', html: '<p>见 https://a.example</p>' },
  { name: 'scripts', content: '<p onclick="x()">a<script>x()</script><img src=x onerror=x()></p>', html: '<p>a</p>' },
  { name: 'forms and styles', content: '<form><p style="position:fixed">a</p></form>', html: '<p>a</p>' },
])('$name', ({ content, version = '', html }) => {
  expect(formateStrapiContent(content)).toEqual({ version, html })
})

test('a front matter with carriage returns is no front matter', () => {
  const notes = formateStrapiContent('---\r\nversion: 2\r\ndate: 2024-1-5\r\n---\r\n')
  expect(notes).toEqual({ version: '', html: expect.stringContaining('version: 2') })
})
