import { expect, test } from 'vitest'
import {
  allowsParseMode,
  describeRows,
  initialRows,
  isComplete,
  namesToOffer,
  startQuestion,
  withDefaultParseMode,
} from './pairRows'

/** "a-x b-" is a complete row and one without its right side. */
const rowsOf = (text: string) =>
  text
    .split(' ')
    .filter(Boolean)
    .map((row): [string, string] => [row.split('-')[0], row.split('-')[1]])
const namesOf = (text: string) => text.split(' ').map((side) => [...side])

test.each([
  { name: 'no proposal', matches: '', names: 'ab x', rows: '- a- b-' },
  { name: 'a tie goes to the left', matches: 'a-x', names: 'ab xy', rows: 'a-x b-' },
  { name: 'more left over on the right', matches: 'a-x', names: 'ab xyz', rows: 'a-x -y -z' },
  { name: 'an unavailable document gets no row', matches: 'a-x', names: 'ab! x', rows: 'a-x b-' },
])('first rows: $name', ({ matches, names, rows }) => {
  expect(initialRows({ matches: rowsOf(matches) }, namesOf(names), (name) => name !== '!')).toEqual(rowsOf(rows))
})

test('free names are offered first, the proposed ones last, each once', () => {
  const offered = namesToOffer(rowsOf('a-x c-y c- -z'), { matches: rowsOf('a-x') }, namesOf('abc xyz'), 0)
  expect(offered).toEqual({ free: ['b'], taken: ['c', 'a'] })
})

test.each([
  { rows: '- a-', tip: '' },
  { rows: 'a-x b-y', tip: '系统默认匹配2对比对任务' },
  { rows: 'a-x b- -y -z', tip: '系统默认匹配1对比对任务，左侧文件夹有1个文档待匹配，右侧文件夹有2个文档待匹配' },
])('the tip for $rows', ({ rows, tip }) => {
  expect(describeRows(rowsOf(rows), rowsOf(rows).filter(isComplete), '文件夹')).toBe(tip)
})

test.each([
  { rows: 'a-x b-y', names: 'ab xy', state: '已确认完毕，' },
  { rows: 'a-x b- -y', names: 'ab xy', state: '左侧有1个文档未参与比对，右侧有1个文档未参与比对，' },
  { rows: 'a-x a-y', names: 'abc xy', state: '左侧有2个文档未参与比对，右侧有0个文档未参与比对，' },
])('the question for $rows of $names', ({ rows, names, state }) => {
  expect(startQuestion(rowsOf(rows).filter(isComplete), namesOf(names))).toBe(`${state}是否继续？`)
})

test.each([
  { row: 'a.doc-b.docx', allowed: ['1', '2'], preset: '1' },
  { row: 'a.xls-b.xlsx', allowed: ['1'], preset: '1' },
  { row: 'a.docx-b.xlsx', allowed: ['2'], preset: '2' },
  { row: 'a.DOCX-b.docx', allowed: ['2'], preset: '2' },
])('parse modes of $row', ({ row, allowed, preset }) => {
  const [pair] = rowsOf(row)
  expect(['1', '2'].filter((mode) => allowsParseMode(pair, mode))).toEqual(allowed)
  expect(withDefaultParseMode(pair)[2]).toBe(preset)
})
