import { stubLocation } from '@tests/session/stubLocation'
import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, test } from 'vitest'
import { getShareAddress } from './getShareAddress'
import { findShareProblem, generatePassword, normalizeShareDays, type ShareForm } from './shareSettings'

test.each([
  ['12a3', '123'],
  ['a1b2c3', '1'],
  ['400', '365'],
  [' 007', '7'],
  ['0', '0'],
  ['-5', '5'],
  ['abc', ''],
])('"%s" in the days field becomes "%s"', (typed, kept) => {
  expect(normalizeShareDays(typed)).toBe(kept)
})

test.each<[Partial<ShareForm>, string | undefined]>([
  [{ expire: '', manualExpire: '' }, '分享有效期不能为空'],
  [{ expire: '', manualExpire: '0' }, '分享有效期大于 0 天'],
  [{ expire: '', manualExpire: '366' }, '分享有效期最多 365 天'],
  [{ expire: '', manualExpire: '365' }, undefined],
  [{ enable_password: true, password: '' }, '分享密码不能为空'],
  [{ enable_password: true, password: 'a1B' }, '密码为四位数字或字母'],
  [{ enable_password: false, password: 'a' }, undefined],
])('%j is refused with %s', (form, problem) => {
  expect(findShareProblem({ expire: -1, manualExpire: '', enable_password: false, password: '', ...form })).toBe(
    problem,
  )
})

test('passwords are four of all 62 letters and digits', () => {
  const passwords = Array.from({ length: 2000 }, generatePassword)
  expect(passwords.filter((password) => !/^[A-Za-z0-9]{4}$/.test(password))).toEqual([])
  expect(new Set(passwords.join('')).size).toBe(62)
})

const desktop = { APP_IS_DESKTOP: 'true', APP_CLIENT_SERVER: 'https://server.example/tavrelle/' }

test.each([
  { settings: { APP_DIST: 'SAMBRO' }, base: 'https://web.example/' },
  { settings: { APP_DIST: 'RUMIK' }, base: 'https://web.example/tavrelle/' },
  { settings: { APP_DIST: 'NORU' }, base: 'https://web.example/tavrelle/' },
  { settings: { ...desktop, APP_CLIENT_OFFICIAL_WEBSITE: 'https://site.example/' }, base: 'https://site.example/' },
  { settings: desktop, base: 'https://server.example/tavrelle/' },
  { settings: { ...desktop, APP_CLIENT_SERVER: 'https://server.example' }, base: 'https://server.example/' },
])('a link begins with $base', ({ settings, base }) => {
  setBuildSettings(settings)
  stubLocation('https://web.example/tavrelle/?token=secret#/diffResult/1')
  expect(getShareAddress('KEY', 'a1B2')).toBe(`打开分享链接 ${base}s/KEY  密码 a1B2`)
})
