/*
 * Drives the text calls of a running test service from upload to answer. Each test has `compare`
 * start a service and compare two documents, and then uses the helpers that it returns, which are
 * bound to that one comparison. Differences come back as boxes and not as text, so the helpers ask
 * for the characters of the page and spell those that lie under the boxes.
 */
import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { makePdf } from '@tests/fixtures/makePdf'
import { makeSupplyContracts, PLACES } from '@tests/fixtures/supplyContracts'
import { fillerParagraphs, typeset } from '@tests/fixtures/typeset'
import type { Upload } from '@tests/harness/ApiClient'
import { startTestService } from '@tests/harness/startTestService'
import { expect, test } from 'vitest'
import { checkBoxOverlap } from '@/base/values/boxes'
import type { OcrChar, PredictionBlock } from '@/session/api/compareResults'
import type { DiffRecord, PageRectMap } from '@/session/protocol/DiffRecord'

/**
 * A table block has `cells` in place of `chars`, so without the default it could not be spelled;
 * with it, it gives an empty text.
 */
const spelled = (chars: readonly OcrChar[] = []) => chars.map(({ text }) => text).join('')

async function compare(upload: Upload) {
  const { api, dataDir } = await startTestService()
  const { id } = await api.compare(upload)
  // A file's id is made of the comparison's id and its side: file 2 of comparison 7 is 72.
  const page = (file: 1 | 2, number: number) => `GET /compares/${id}/files/${id * 10 + file}/pages/${number}`
  // The answer holds groups of blocks under names. They are joined in their order, so the tests do
  // not depend on the grouping.
  const blocks = async (file: 1 | 2, number: number) =>
    Object.values(await api.call<Record<string, PredictionBlock[]>>(`${page(file, number)}/prediction`)).flat()
  // Gives the characters that overlap at least one of the boxes, in the order of the text and not
  // of the boxes, without blanks at the ends.
  const under = async (file: 1 | 2, number: number, boxes: readonly (readonly number[])[]) => {
    const { chars } = await api.call<{ chars: OcrChar[] }>(`${page(file, number)}/chars`)
    return spelled(chars.filter(({ box }) => boxes.some((each) => checkBoxOverlap(each, box)))).trim()
  }
  /** The changed texts, left and right. */
  async function compareBlocks(left: PredictionBlock, right: PredictionBlock) {
    // The call takes indexes that count through the whole file, so the blocks may come from
    // different pages.
    const body = { lindex: left.index, rindex: right.index }
    const { result } = await api.call<{ result: DiffRecord[] }>(`POST /compares/${id}/elements-compare`, body)
    // Each box is narrowed by 1 on the left and on the right, or a neighbour that just reaches
    // over its edge would be read as changed too. A side without a map has no boxes and gives an
    // empty text.
    const read = (file: 1 | 2, { page }: PredictionBlock, map?: PageRectMap | null) =>
      under(
        file,
        page,
        Object.values(map ?? {})
          .flat()
          .map(([x0, y0, x1, y1]) => [x0 + 1, y0, x1 - 1, y1]),
      )
    return Promise.all(
      result.map((record) => Promise.all([read(1, left, record.left_box), read(2, right, record.right_box)])),
    )
  }
  return { api, dataDir, id, blocks, under, compareBlocks }
}

test('gives a page’s blocks and characters where they are shown, also on a rotated page', async () => {
  const { blocks, under } = await compare(await makeSupplyContracts())
  const [price, late, , table] = await blocks(1, 0)
  expect(spelled(price.chars)).toBe('本合同总价款为人民币捌拾万元整，其中已经包含了全部税费。')
  expect(spelled(late.chars)).toContain('违约责任')
  // The grid lists only the inner lines: three rows and three columns have two each. `merged` is
  // empty as no cell covers another's place.
  expect(table).toMatchObject({ type: 'table', merged: [], grid: { rows: { length: 2 }, columns: { length: 2 } } })
  expect(
    Object.values(table.cells ?? {})
      .map(({ chars }) => spelled(chars))
      .join(''),
  ).toBe('名称\t数量\t单价\n服务器\t10\t52000\n交换机\t4\t8000\n')
  expect(await under(1, 0, [PLACES.price])).toBe('捌拾万元整')
  expect(await under(1, 13, [PLACES.turned])).toBe('upright')
  expect(await under(1, 13, [[0, 88, 595, 104]])).toBe('upright words, and Upright ones')
})

test('numbers the blocks through the file, and has every page’s header, footer and continued paragraph', async () => {
  const running = { header: '设备采购合同', footer: (page: number) => `第 ${page} 页` }
  const bytes = await typeset(['# 第一章 总则', ...fillerParagraphs(3, 1, 1000)], running)
  const { blocks } = await compare({ left: bytes, right: bytes })
  const [first, second] = [await blocks(1, 0), await blocks(1, 1)]
  expect(first.map(({ type }) => type)).toEqual(['page_header', 'title', 'paragraph', 'paragraph', 'page_footer'])
  // `continued || type` puts true in the place of the type where a paragraph goes on from the page
  // before.
  expect(second.map(({ type, continued }) => continued || type)).toEqual([
    'page_header',
    true,
    'paragraph',
    'page_footer',
  ])
  // The footer counts pages from 1, the calls from 0, so page 1 shows number 2.
  expect(spelled(second.at(-1)?.chars)).toBe('第 2 页')
  // Five blocks on the first page and four on the second make nine different indexes: the count
  // does not start again on a new page.
  expect(new Set([...first, ...second].map(({ index }) => index)).size).toBe(9)
})

test('the head that a table repeats on its next page is no row of paragraphs to pick', async () => {
  const head = ['名称', '数量', '单价']
  const rows = Array.from({ length: 40 }, (_, index) => [`设备${index}`, `${index + 3}`, `${index * 70 + 900}`])
  // The head is set a second time after 25 of the 40 rows, where the table has reached its next
  // page.
  const bytes = await typeset([head, ...rows.slice(0, 25), head, ...rows.slice(25)])
  const { blocks } = await compare({ left: bytes, right: bytes })
  // The repeated head is not written with the table. Each of its three cells becomes a page header
  // of its own, which is read before the table.
  expect((await blocks(1, 1)).map(({ type, chars }) => type + spelled(chars))).toEqual([
    ...head.map((text) => `page_header${text}`),
    'table',
  ])
})

test('compares two paragraphs that the comparison did not pair, and two tables', async () => {
  const { blocks, compareBlocks } = await compare(await makeSupplyContracts())
  const [left, right] = [await blocks(1, 0), await blocks(2, 0)]
  expect(await compareBlocks(left[0], right[0])).toEqual([['捌拾万', '玖拾万']])
  expect(await compareBlocks(left[1], right[1])).toEqual([])
  expect(await compareBlocks(left[3], right[3])).toEqual([['10', '12']])
  // Two unlike paragraphs may differ in many places, so the texts are joined and searched for
  // pieces; the checks then do not depend on how the differences are divided.
  const unpaired = (await compareBlocks(left[1], right[2])).flat().join()
  expect(unpaired).toContain('货款')
  expect(unpaired).not.toContain('每逾期')
})

test('does not take a struck word for the plain one', async () => {
  const texts = [{ text: 'The buyer shall not pay for the packing of the goods.', x: 72, y: 100 }]
  // A bar 0.8 high, from x 158 to 177, strikes out 'not' on the right side only.
  const rects = [{ box: [158, 95.6, 177, 96.4], color: [0, 0, 0] }] as const
  const { blocks, compareBlocks } = await compare({
    left: await makePdf({ pages: [{ texts }] }),
    right: await makePdf({ pages: [{ texts, rects }] }),
  })
  // Both sides read 'not', so it is the stroke alone that makes the difference.
  expect(await compareBlocks((await blocks(1, 0))[0], (await blocks(2, 0))[0])).toEqual([['not', 'not']])
})

test('asks to compare again where the text was not kept, and has it afterwards', async () => {
  const { api, dataDir, id, blocks } = await compare(await makeSupplyContracts())
  // Only the JSON with the text and blocks goes; the places are kept in a file of their own. The
  // text cannot be read without it.
  rmSync(join(dataDir, `comparisons/${id}/file1.pdf.text.json`))
  await expect(blocks(1, 0)).rejects.toMatchObject({ httpStatus: 409, message: expect.stringContaining('重新比对') })
  await api.call(`POST /launch-compare/${id}`, {})
  // The comparison runs on after the call has returned, so the blocks are asked for only once it
  // has ended.
  await api.ended(id)
  expect(await blocks(1, 0)).toHaveLength(4)
})
