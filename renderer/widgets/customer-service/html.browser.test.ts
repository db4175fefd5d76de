import { expect, test } from 'vitest'
import { formatHTMLForApi, formatHtmlFromApi } from './html'

test.each([
  { name: 'editor output', stored: ' a &lt; b&nbsp;😀<div><b>c</b></div><div><br></div>' },
  { name: 'a picture from outside', stored: '<img src="https://example.test/a.png">' },
  {
    name: 'an uploaded picture',
    stored: '<img data-object="a&amp;1.png" onerror="alert(1)">',
    shown: '<img data-object="a&amp;1.png" crossorigin="anonymous" src="/crm/api/v1/image?object_name=a%261.png">',
  },
  { name: 'a cover', stored: '<p id="app" class="el-overlay" style="position:fixed">a</p>', shown: '<p>a</p>' },
  {
    name: 'addresses that are not of the web',
    stored: '<a href="javascript:alert(1)">a</a><a href="/logout">b</a><img src="file://host/a">',
    shown: '<a>a</a><a>b</a>',
  },
])('shown: $name', ({ stored, shown = stored }) => {
  expect(formatHtmlFromApi(stored, '/crm')).toBe(shown)
})

test('a picture is stored without its address, also within a line', () => {
  const stored = 'abc<img data-object="a.png"><div><img data-object="b.png"></div>'
  expect(formatHTMLForApi(formatHtmlFromApi(stored, 'http://127.0.0.1:1/crm'))).toBe(stored)
})
