import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, test } from 'vitest'
import { connectSession } from '@/session/sessionLinks'
import { store } from '@/store/store'
import { startQuestion } from './pairRows'
import { usePairRows } from './usePairRows'

test("ZOLTRA's archives: a workbook beside a PDF is left out and counted, and the other pairs remain", () => {
  setBuildSettings({ APP_DIST: 'ZOLTRA' })
  connectSession({ store })
  store.commit('SET_CONFIG', { supported_file_types: '.pdf,.xlsx' })
  const matches: [string, string][] = [
    ['合同.pdf', '合同.pdf'],
    ['报价.xlsx', '报价.pdf'],
  ]
  const sides = [0, 1].map((side) => ({ folder: 'archive', fileNameList: matches.map((match) => match[side]) }))
  const { rows, hasMatchedList, isLeftOut, names, chooseFile } = usePairRows({ matches }, sides, true)
  expect([hasMatchedList.value.length, rows.map(isLeftOut)]).toEqual([1, [false, true]])
  expect(startQuestion(hasMatchedList.value, names)).toContain('左侧有1个文档未参与比对，右侧有1个文档未参与比对')

  chooseFile(1, 0, '合同.pdf')
  expect(hasMatchedList.value).toHaveLength(2)
})
