/*
 * Checks the proposed short names against a table, order included; the list is empty where nothing
 * shorter than the full name and still two characters long remains.
 */
import { expect, test } from 'vitest'
import { proposeShortNames } from './proposeShortNames'

test.each([
  ['北京远航建设有限公司', ['北京远航建设', '远航建设']],
  ['远航（上海）科技股份有限公司', ['远航（上海）科技', '远航科技']],
  ['江苏省昆山市远航电子有限责任公司', ['江苏省昆山市远航电子', '远航电子']],
  ['远航投资合伙企业（有限合伙）', ['远航投资']],
  ['家超市商贸有限公司', ['家超市商贸']],
  ['Farway Build Co., Ltd.', ['Farway Build']],
  ['远航建设', []],
  ['有限公司', []],
])('%s gives %j', (name, proposed) => {
  expect(proposeShortNames(name)).toEqual(proposed)
})
