/*
 * Checks the order and numbering of the agreement's clauses outside the public edition, and that a
 * Japanese build leaves no text untranslated in either edition.
 */
import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, test } from 'vitest'
import { jp } from '@/base/i18n'
import { agreementList } from './agreementList'

test('outside the public edition the purchase comes first, and the numbers follow', () => {
  setBuildSettings({ APP_DIST: 'ORBEL', APP_CONTACT_PHONE: '400-1', APP_CONTACT_EMAIL: 'sales@example.com' })
  const clauses = agreementList()
  expect(clauses.map(({ title }) => title)).toEqual([
    '一、产品购买',
    '二、服务方式',
    '三、用户声明与承诺',
    '四、隐私保护',
  ])
  expect(clauses[0].desc).toMatch(/400-1，sales@example.com；$/)
})

test.each(['SAMBRO', 'ORBEL'])('a Japanese build of %s has every heading and clause in Japanese', (APP_DIST) => {
  setBuildSettings({ APP_DIST, APP_LANGUAGE: 'jp' })
  const texts = agreementList().flatMap(({ title, desc }) => [title, desc])
  // Lists the texts that are no value of the Japanese dictionary, so a failure names them. Without
  // contact details the purchase clause has no placeholder filled in and can match literally.
  expect(texts.filter((text) => !Object.values(jp).includes(text))).toEqual([])
})
