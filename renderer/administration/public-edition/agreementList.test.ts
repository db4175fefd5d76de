import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, test } from 'vitest'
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
