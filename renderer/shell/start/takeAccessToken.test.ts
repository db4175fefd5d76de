import { expect, onTestFinished, test, vi } from 'vitest'
import { takeAccessToken } from './takeAccessToken'

test.each([
  { given: '/#/list?access_token=a%2Bb', token: 'a+b', left: '/#/list' },
  { given: '/?token=page#/list?x=%26&access_token=route&y', token: 'route', left: '/#/list?x=%26&y' },
  { given: '/app/?token=page&z=1#/diffResult/3', token: 'page', left: '/app/#/diffResult/3' },
  { given: '/?z=1#/list?token=mine', token: '', left: '/?z=1#/list?token=mine' },
])('$given', ({ given, token, left }) => {
  const location = new URL(given, 'http://host')
  vi.stubGlobal('location', location)
  vi.stubGlobal('history', {
    replaceState: (_: unknown, __: string, { href }: URL) => Object.assign(location, { href }),
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  expect([takeAccessToken(), location.href]).toEqual([token, `http://host${left}`])
})
