import { expect, test } from 'vitest'
import { resolveBackUrl } from './resolveBackUrl'

const WEB = 'https://compare.example/tavrelle/#/diffResult/1'
const DESKTOP = 'tavrelle://./index#/diffResult/1'

test.each([
  { page: WEB, backUrl: 'http://portal.example/a?b=1', target: 'http://portal.example/a?b=1' },
  { page: WEB, backUrl: '../portal', target: 'https://compare.example/portal' },
  { page: DESKTOP, backUrl: '#/tasks', target: 'tavrelle://./index#/tasks' },
  { page: WEB, backUrl: ' JavaScript:alert(1)' },
  { page: DESKTOP, backUrl: 'javascript:alert(1)' },
  { page: DESKTOP, backUrl: 'file:///etc/passwd' },
  { page: WEB, backUrl: 'http://' },
  { page: WEB, backUrl: undefined },
])('$backUrl from $page leads to $target', ({ page, backUrl, target }) => {
  expect(resolveBackUrl(backUrl, page)).toBe(target)
})
