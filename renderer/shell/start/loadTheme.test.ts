import { expect, test } from 'vitest'
import { isChromeVersionLessThan84 } from './loadTheme'

test.each([
  { agent: 'Mozilla/5.0 Chrome/83.0.4103.116 Safari/537.36', isOld: true },
  { agent: 'Mozilla/5.0 Chrome/84.0.4147.89 Safari/537.36', isOld: false },
  { agent: 'Mozilla/5.0 Chrome/120.0.0.0 Safari/537.36', isOld: false },
  { agent: 'Mozilla/5.0 Gecko/20100101 Firefox/70.0', isOld: false },
])('$agent', ({ agent, isOld }) => {
  expect(isChromeVersionLessThan84(agent)).toBe(isOld)
})
