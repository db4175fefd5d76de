import { printInChromium } from '@tests/fixtures/printInChromium'
import { fileBrowser } from '@tests/harness/fileBrowser'
import { expect, test } from 'vitest'
import { readPdf } from '../documents/readPdf'
import { countText } from './CountedText'
import { readKeyElements } from './readKeyElements'
import { Vocabulary } from './Vocabulary'

/** What is read of a table as a browser prints it. */
async function readTable(rows: readonly string[][]) {
  const html = `<style>td { border: 1px solid }</style>
    <table>${rows.map((cells) => `<tr>${cells.map((cell) => `<td>${cell}`).join('')}`).join('')}</table>`
  const page = await (await fileBrowser()).newPage()
  const document = await readPdf(await printInChromium(page, { html }), 'a.pdf')
  return readKeyElements(document, countText(document, [], new Vocabulary())) ?? []
}

test('a name is read however it is spaced', async () => {
  const cells = [
    ['王 建 国', '王建国'],
    ['王　建　军', '王建军'],
    ['<div style="width: 150pt; text-align-last: justify">李 立 民</div>', '李立民'],
    ['欧 阳 文 斌', '欧阳文斌'],
    ['周 立 群 男', '周立群'],
    ['张 敏 日 期：5月1日', '张敏'],
    ['陈 国 强<br>高级工程师', '陈国强'],
    ['阿依古丽 • 买买提', '阿依古丽•买买提'],
  ]
  const elements = await readTable(cells.map(([written]) => ['项目经理', written]))
  expect(elements.map(({ name }) => name)).toEqual(cells.map(([, name]) => name))
})

test('a name is read however the form asks for a signature', async () => {
  const labels = [
    '投标人授权代表签字：',
    '授权代表签字或盖章：',
    '授权代表签字/盖章：',
    '法定代表人签字（盖章）：',
    '法定代表人（负责人）签字：',
    '法定代表人（负责人）或单位负责人：',
    '法定代表人（负责人）（签字或盖章）：',
    '法定代表人/单位负责人（签字）：',
  ]
  const elements = await readTable(labels.map((label) => [`${label}王建国`]))
  expect(elements.map(({ name }) => name)).toEqual(labels.map(() => '王建国'))
})

test('of the parties that accept a project, each has its own column', async () => {
  const elements = await readTable([
    ['建设单位', '监理单位', '设计单位'],
    ['南京市鼓楼区教育局基本建设办公室', '江苏华宁工程监理有限公司', '南京筑境建筑设计院有限公司'],
    ['项目负责人：魏国平', '项目负责人：严伯钧', '项目负责人：范思远'],
  ])
  expect(elements.map(({ employer }) => employer)).toEqual(['建设单位', '监理单位', '南京筑境建筑设计院有限公司'])
})
