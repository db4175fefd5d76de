import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { serveHistory } from './fixtures/historyServer'
import { makePdf } from './fixtures/makePdf'
import { mouseOn, prepareHostPages } from './harness/hostPage'

const { openHostPage, reloadHostPage } = await prepareHostPages()

const lines = ['甲方应当支付货款', '乙方应当交付货物', '双方保守秘密', '附件']
const files = { '/a.pdf': await makePdf({ pages: lines.map((line) => ({ size: [600, 800], lines: [line] })) }) }
const SERVER_FAILURES = /Failed to load resource|could not be (recorded|started|added)/

const createHistory = (page: Page) =>
  page.evaluateHandle(
    () => new host.UserActionsExtension({ docId: 'd', docName: '合同', refreshToken: () => ({ token: 't' }) }),
  )

const near = (...expected: number[]) =>
  expected.map((one) => expect.toSatisfy((value: number) => Math.abs(value - one) < 3))

test('the server gets each action once, in points of the unrotated page, and read pages are found after a reload', async () => {
  const page = await openHostPage(files)
  await page.setViewportSize({ width: 1000, height: 700 })
  const server = await serveHistory(page)
  const app = await page.evaluateHandle(() => host.openInColumn('a'))
  await app.evaluate((app, history) => app.installExtension(history), await createHistory(page))
  const sent = (action: string) => server.actions.filter((record) => record.action === action)
  const goTo = (...numbers: number[]) =>
    app.evaluate((app, numbers) => numbers.map((n) => app.toolbarControl.goPageByNumber(n)), numbers)

  await expect.poll(() => server.pages.length).toBe(1)
  await goTo(3, 2)
  await expect
    .poll(() => server.pages.map(({ page, text }) => [page, text.trim()]))
    .toEqual([
      [0, lines[0]],
      [1, lines[1]],
    ])
  await goTo(1)
  await expect.poll(() => sent('read').map((read) => read.page)).toEqual([0, 1])

  await app.evaluate((app) => app.toolbarControl.rotate())
  const { layer, click, drag } = mouseOn(page, 'a')
  await expect.poll(async () => Math.round((await layer.boundingBox())?.width ?? 0)).toBe(800)
  await click([100, 50])
  await expect.poll(() => sent('click')).toMatchObject([{ page: 0, doc_id: 'd', data: { position: near(50, 700) } }])
  await expect.poll(() => app.evaluate((app) => Boolean(app.UIManager.currentDrawer?.session))).toBe(false)

  await drag([732, 74], [732, 122])
  const selection = { page: 0, data: { text: '甲方应当', box: [near(72, 61, 120, 74)] } }
  await expect.poll(() => sent('select_text')).toMatchObject([selection])
  const clicks = sent('click').length
  await page.locator('.control-bar-wrapper.show [title="复制"]').click()
  await expect.poll(() => sent('copy_text')).toMatchObject([selection])
  expect(sent('click')).toHaveLength(clicks)
  await page.mouse.move(20, 300)
  await expect
    .poll(() => sent('hover').at(0)?.data)
    .toMatchObject({ position: near(50, 700), end_time: expect.any(Number) })

  await app.evaluate((app) => app.destroy())
  await expect.poll(() => sent('close_document').length).toBe(1)
  expect(sent('open_document')).toEqual([
    { id: 1, action: 'open_document', doc_id: 'd', data: { start_time: expect.any(Number) } },
  ])
  expect(new Set(server.actions.map(({ id }) => id)).size).toBe(server.actions.length)
  expect([...server.tokens]).toEqual(['Bearer t'])

  Object.assign(server.pages.find((read) => read.page === 1) ?? {}, {
    status: 'corrected',
    text: '乙方应当交付全部货物',
  })
  await reloadHostPage(page)
  const found = await (await createHistory(page)).evaluate(({ readHistory }) => readHistory.search('货物'))
  expect(found).toMatchObject([
    { page: 1, status: 'corrected', text: '乙方应当交付全部货物' },
    { page: 0, doc_name: '合同' },
  ])
})

test.each([
  {
    name: 'that corrects',
    corrects: true,
    calls: ['POST', 'DELETE', 'POST'],
    kept: { text: '新', status: 'correcting' },
  },
  { name: 'that does not correct', corrects: false, calls: ['DELETE'], kept: { text: '旧', status: 'not_correct' } },
  {
    name: 'that refuses it',
    corrects: true,
    refuses: true,
    calls: ['POST', 'DELETE', 'POST'],
    kept: { text: '旧', status: 'not_correct' },
  },
])('a page read twice, with a server $name', async ({ corrects, refuses, calls, kept }) => {
  const page = await openHostPage(files, SERVER_FAILURES)
  const server = Object.assign(await serveHistory(page), { corrects, fault: refuses && 'refuses pages' })
  const outcome = await (await createHistory(page)).evaluate(async ({ readHistory }) => {
    const failures: unknown[] = []
    for (const text of ['旧', '新']) await readHistory.add(text, 3).catch((error) => failures.push(error))
    const history = await readHistory.idb.getIDBStoreAction('history')
    const [count, record] = await Promise.all([history.count(), history.getLastOne()])
    return { failures: failures.length, count, record, found: (await readHistory.search('新')).length }
  })
  expect(outcome).toMatchObject({
    failures: refuses ? 2 : 0,
    count: 1,
    record: { id: 1, ...kept },
    found: refuses ? 0 : 1,
  })
  expect(server.calls.slice(2)).toEqual(calls.map((method) => `${method} /history/pages`))
})

test('with the server down the viewer works on, and the tokens end with the viewer', async () => {
  const page = await openHostPage(files, SERVER_FAILURES)
  Object.assign(await serveHistory(page), { fault: 'down' })
  const viewer = await page.evaluateHandle(async () => {
    const tokens: string[] = []
    const refreshToken = async () => ({ token: `t${tokens.push('')}`, timeout: 20 })
    const history = new host.UserActionsExtension({ docId: 'd', docName: '合同', refreshToken })
    return { tokens, history, app: await host.openInColumn('a', { extensions: [history] }) }
  })
  await mouseOn(page, 'a').drag([74, 68], [122, 68])
  await expect.poll(() => viewer.evaluate(({ app }) => app.UIManager.getSelectedText())).toBe('甲方应当')
  const searching = viewer.evaluate(({ history }) => history.readHistory.search('甲'))
  await expect(searching).rejects.toThrow('同步数据时发生错误，无法完成初始化: Failed to fetch')

  const [atEnd, later] = await viewer.evaluate(async ({ app, tokens }) => {
    await app.destroy()
    const atEnd = tokens.length
    // Timers fire in order, so one that was still waiting would come before this.
    await new Promise((resolve) => setTimeout(resolve, 50))
    return [atEnd, tokens.length]
  })
  expect(atEnd).toBeGreaterThan(1)
  expect(later).toBe(atEnd)
})
