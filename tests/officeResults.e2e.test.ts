import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { ShareRecord } from '@/session/api/shares'
import type { CompareInfo } from '@/session/protocol/CompareInfo'
import { cell, makeDocx, numbered, paragraph, table } from './fixtures/makeDocx'
import { priceWorkbook, wordContract } from './fixtures/officeContracts'
import { typeset } from './fixtures/typeset'
import { expectHtmlDiffShown } from './harness/expectHtmlDiffShown'
import { launchDesktop } from './harness/launchDesktop'
import { openBrowser, startWebService } from './harness/openBrowser'
import { resultPage } from './harness/resultSteps'
import { uploadPair } from './harness/uploadPair'

const ZOLTRA = { signedIn: true, settings: { APP_DIST: 'ZOLTRA' } }
/** Near its start or end a document cannot be scrolled level with the icon. */
const ANYWHERE = expect.any(Boolean)

const shows = (page: Page, id: number, left: string, right: string) =>
  expectHtmlDiffShown(page, { id, marked: [left, right] }, ANYWHERE)

const contracts = () => ({
  left: wordContract(false),
  right: wordContract(true),
  names: ['初稿.docx', '终稿.docx'] satisfies [string, string],
})

test('two Word contracts, from the list: stepping, filter, only the differences, reload and the revision', async () => {
  const service = await startWebService()
  await service.api.compare(contracts())
  const { page, context, problems } = await openBrowser(service, ZOLTRA)
  await page.goto('#/projectList')
  await page.getByRole('button', { name: '比对结果', exact: true }).click()
  await page.waitForURL(/htmlDiffResult/)
  await shows(page, 1, '100', '150')

  await page.locator('.diff-control-item[data-id="11"]').click()
  await shows(page, 11, '900', '950')
  // the keys work with the pointer on the left document too, after a click on it
  await page.click('.left-container .common-container', { position: { x: 30, y: 300 } })
  await page.keyboard.press('ArrowDown')
  await shows(page, 12, '700', '750')
  await page.click('.jump-diff-mode-switch')
  await page.hover('.diff-control-bar', { position: { x: 60, y: 400 } })
  await page.mouse.wheel(0, 120)
  await shows(page, 13, '', '第二条 任何一方均可提请仲裁。')

  const unchanged = page.locator('.left-container').getByText('乙方应当按期交货')
  await page.locator('.display-switch').last().click()
  await unchanged.waitFor({ state: 'hidden' })
  await shows(page, 13, '', '第二条 任何一方均可提请仲裁。')
  await page.reload()
  await shows(page, 13, '', '第二条 任何一方均可提请仲裁。')
  expect(await unchanged.isVisible()).toBe(false)

  await resultPage(page).filterBy('页眉改动')
  await shows(page, 18, '1000', '1050')
  await page.reload()
  await shows(page, 18, '1000', '1050')

  const [revision] = await Promise.all([
    context.waitForEvent('page'),
    page.getByRole('button', { name: '修订模式' }).click(),
  ])
  await revision.locator('ins', { hasText: '任何一方均可提请仲裁' }).waitFor()
  expect(await revision.locator('del').allInnerTexts()).toEqual(expect.arrayContaining(['200', '80', '1000']))
  const [download] = await Promise.all([
    revision.waitForEvent('download'),
    revision.getByRole('button', { name: '下载' }).click(),
  ])
  expect(download.suggestedFilename()).toBe('1-revision.docx')
  expect(problems).toEqual([])

  for (const url of ['https://example.com/api/v1/a', `${service.url}api/v1/../../a`]) {
    await revision.goto('about:blank')
    await revision.goto(`#/revisionMode?url=${encodeURIComponent(url)}`)
    await revision.getByText('文档地址无效').waitFor()
  }
})

test('one Word file against several: both documents open beside the icon, also when the left one comes last', async () => {
  const service = await startWebService()
  const folder = await service.api.call<{ id: number }>('POST /compare/create-folder', { folder1: '旧', folder2: '新' })
  const id = await service.api.upload({ ...contracts(), fields: { parent: folder.id } })
  await service.api.ended(id, folder.id)
  const { file1_id } = await service.api.call<CompareInfo>(`GET /compares/${id}`)
  service.faults.add({ call: new RegExp(`files/${file1_id}/download_html`), delay: 500 })
  const { page, problems } = await openBrowser(service, { signedIn: true })
  await page.goto(`#/otmDiffResult/${folder.id}`)
  await expectHtmlDiffShown(page, { id: 1, marked: ['100', '150'] })
  expect(problems).toEqual([])
})

test('the desktop client shows the revision in place, and the way back leads to the result and then to the list', async () => {
  const service = await startWebService()
  await service.api.call('POST /user/service-agreement')
  await service.api.compare(contracts())
  const { page } = await launchDesktop({ server: service.url, settings: ZOLTRA.settings })
  const { button } = resultPage(page)
  await button('比对结果').click()
  await button('修订模式').click()
  await page.locator('ins', { hasText: '任何一方均可提请仲裁' }).waitFor()
  await button('返回').click()
  await shows(page, 1, '100', '150')
  await button('返回').click()
  await button('比对结果').waitFor()
})

test('two workbooks: uploaded and shown on the general page, then by a share link with a password', async () => {
  const service = await startWebService()
  const owner = await openBrowser(service, { signedIn: true })
  await owner.page.goto('#/projectList')
  const row = await uploadPair(owner.page, { '初稿.xlsx': priceWorkbook(false), '终稿.xlsx': priceWorkbook(true) })
  await row.getByRole('button', { name: '比对结果', exact: true }).click()
  await shows(owner.page, 1, '1,200.00', '1,250.00')
  await owner.page.locator('.right-container').getByText('终稿.xlsx').waitFor()
  expect(await owner.page.getByRole('button', { name: '目录' }).count()).toBe(0)

  const { share_key: key } = await service.api.call<ShareRecord>('POST /share/1')
  await service.api.call(`PUT /share/${key}/status`, { expire: 1, enable_password: true, password: 'pw' })
  const { page, problems } = await openBrowser(service)
  await page.goto(`/s/${key}`)
  await page.getByLabel('请输入密码：').fill('pw')
  await page.keyboard.press('Enter')
  await page.locator('.html-diff-result').waitFor()
  await shows(page, 1, '1,200.00', '1,250.00')
  await page.keyboard.press('ArrowDown')
  await shows(page, 2, '80', '')

  const activeTabs = () => page.locator('[data-table-tab].active').allInnerTexts()
  await page.click('.right-container [data-table-tab="底价"]')
  await shows(page, 11, '700', '750')
  expect(await activeTabs()).toEqual(['底价', '底价'])
  await page.keyboard.press('ArrowDown')
  await shows(page, 12, '', '表备件1滤芯30')
  await page.click('.left-container [data-table-tab="说明"]')
  await expect.poll(() => page.locator('polyline').count()).toBe(0)
  expect(await activeTabs()).toEqual(['说明', '备件'])
  expect(await page.getByRole('button', { name: /返回|分享|修订模式/ }).count()).toBe(0)
  expect([...owner.problems, ...problems]).toEqual([])
})

test.each(['SAMBRO', 'ZOLTRA'])(
  '%s: the navigator counts as the filter does, and a changed header is not lost',
  async (APP_DIST) => {
    const service = await startWebService()
    const contract = (days: number, code: number) =>
      makeDocx(paragraph(`乙方应当在 ${days} 日以内交货。`), { headers: [`合同编号 ${code}`] })
    const compareWith = (right: Uint8Array<ArrayBuffer>) =>
      service.api.compare({ ...contracts(), left: contract(30, 100), right })
    const [both, headerOnly] = [await compareWith(contract(60, 200)), await compareWith(contract(30, 200))]
    const { page, problems } = await openBrowser(service, { signedIn: true, settings: { APP_DIST } })
    for (const [address, label, marked] of [
      [`${both.id}`, '所有差异点 1', '30'],
      [`${both.id}?resultId=2`, '页眉页脚差异 > 页眉改动 1', '100'],
      [`${headerOnly.id}`, '页眉页脚差异 > 页眉改动 1', '100'],
    ]) {
      await page.goto('about:blank')
      await page.goto(`#/htmlDiffResult/${address}`)
      expect(await page.locator('.left-container .diff-active').innerText()).toBe(marked)
      expect(await resultPage(page).filterLabel()).toBe(label)
      expect(await page.locator('.diff-control-nav .total').innerText()).toBe('1')
    }
    expect(problems).toEqual([])
  },
)

test.each([
  { APP_DIST: 'SAMBRO', route: 'diffResult' },
  { APP_DIST: 'ZOLTRA', route: 'htmlDiffResult' },
])('$APP_DIST: contents, punctuation, letter case, levels and numbers are marked as words are', async (edition) => {
  const styles = ['toc 1', 'heading 1', 'heading 2'].map(
    (name) => `<w:style w:type="paragraph" w:styleId="${name}"><w:name w:val="${name}"/></w:style>`,
  )
  const styled = (text: string, style: string) => paragraph(text, `<w:pStyle w:val="${style}"/>`)
  const contract = (page: number, sign: string, name: string, level: number, added: string) =>
    makeDocx(
      styled(`付款 ${page}`, 'toc 1') +
        paragraph(`验收合格${sign}乙方开具发票。`) +
        paragraph(`The ${name} informs the buyer.`) +
        styled('付款', `heading ${level}`) +
        added +
        numbered('甲方支付全部价款。'),
      { styles: styles.join('') },
    )
  const service = await startWebService()
  await service.api.compare({
    ...contracts(),
    left: contract(2, '，', 'Supplier', 1, ''),
    right: contract(3, '。', 'supplier', 2, numbered('乙方提供发票。')),
  })
  const { page, problems } = await openBrowser(service, { signedIn: true, settings: { APP_DIST: edition.APP_DIST } })
  await page.goto(`#/${edition.route}/1`)
  for (const [index, [left, right]] of [
    ['2', '3'],
    ['，', '。'],
    ['Supplier', 'supplier'],
    ['付款', '付款'],
    ['', '第一条 乙方提供发票。'],
    ['第一条', '第二条'],
  ].entries()) {
    if (index > 0) await page.keyboard.press('ArrowDown')
    await shows(page, index + 1, left, right)
  }
  expect(problems).toEqual([])
})

test.each([
  { APP_DIST: 'SAMBRO', route: 'diffResult' },
  { APP_DIST: 'ZOLTRA', route: 'htmlDiffResult' },
])('$APP_DIST: a word near the end of a long paragraph or cell is in sight, level with its icon', async (edition) => {
  const clause = (days: number) => `${'乙方应当按照约定全面履行义务。'.repeat(100)}甲方应当在 ${days} 日以内付款。`
  const contract = (days: number) => {
    const inner = cell(table(['期限', clause(days)]) + paragraph(clause(10)))
    return makeDocx(paragraph(clause(days)) + table(['付款', clause(days)], ['验收', inner]) + paragraph(clause(days)))
  }
  const service = await startWebService()
  await service.api.compare({ ...contracts(), left: contract(30), right: contract(90) })
  const { page, problems } = await openBrowser(service, { signedIn: true, settings: { APP_DIST: edition.APP_DIST } })
  await page.goto(`#/${edition.route}/1`)
  /** How far the marks and the ends of the lines are from the icon at most, if that is in sight. */
  const farthest = () =>
    page.evaluate(() => {
      const topOf = (element: Element) => element.getBoundingClientRect().top
      const icon = [...document.querySelectorAll('.diff-control-item.active')].map(topOf)
      const marks = [...document.querySelectorAll('.diff-active')].map(topOf)
      const ends = [...document.querySelectorAll('polyline')].flatMap(({ points }) => [...points].map(({ y }) => y))
      if (marks.length !== 2 || ends.length !== 8 || icon[0] < 40 || icon[0] > innerHeight - 60) return undefined
      return Math.max(...[...marks, ...ends].map((y) => Math.abs(y - icon[0])))
    })
  for (const id of [1, 2, 3, 4]) {
    if (id > 1) await page.keyboard.press('ArrowDown')
    await page.locator(`.diff-control-item.active[data-id="${id}"]`).waitFor()
    await expect.poll(farthest).toBeLessThan(30)
  }
  expect(problems).toEqual([])
})

test.each([
  { APP_DIST: 'SAMBRO', route: 'diffResult' },
  { APP_DIST: 'ZOLTRA', route: 'htmlDiffResult' },
])('$APP_DIST: "下一处" shows a long paragraph to its end, wherever it begins', async (edition) => {
  const clause = (days: number) =>
    paragraph(`${'乙方应当按照约定全面履行义务。'.repeat(18)}甲方应当在 ${days} 日以内付款。`)
  const contract = (days: number) =>
    makeDocx(
      [1, 2, 3, 4, 5, 6, 7].map((lines) => clause(days) + paragraph('双方应当诚实守信。').repeat(lines)).join(''),
    )
  const service = await startWebService()
  await service.api.compare({ ...contracts(), left: contract(30), right: contract(90) })
  const { page } = await openBrowser(service, { signedIn: true, settings: { APP_DIST: edition.APP_DIST } })
  await page.goto(`#/${edition.route}/1`)
  for (const id of [1, 2, 3, 4, 5, 6, 7]) {
    if (id > 1) await page.getByLabel('下一处').click()
    await shows(page, id, '30', '90')
  }
})

test('a load that fails says so and can be repeated; equal documents say that they are equal', async () => {
  const service = await startWebService()
  const { id } = await service.api.compare({ ...contracts(), right: wordContract(false) })
  const { page } = await openBrowser(service, ZOLTRA)
  service.faults.add({ call: /\/data$/, times: 1, fail: { status: 500, message: '结果不可用' } })
  await page.goto(`#/htmlDiffResult/${id}`)
  const notice = page.locator('.result-notice')
  await notice.getByText('比对结果加载失败').waitFor()
  await expect.poll(() => page.getByText('加载中...').count()).toBe(0)
  await notice.getByRole('button', { name: '重试' }).click()
  await notice.getByText('未发现差异').waitFor()

  // a gateway's page is no document's text
  const gatewayPage = { type: 'text/html', body: '<!doctype html><title>Guest network</title>Please sign in' }
  for (const route of ['htmlDiffResult', 'diffResult']) {
    service.faults.add({ call: /download_html$/, times: 1, standIn: gatewayPage })
    await page.goto(`#/${route}/${id}`)
    await page.reload()
    await page.getByText('网络错误').first().waitFor()
    expect(await page.getByText('Please sign in').count()).toBe(0)
    await page.getByRole('button', { name: '重试' }).click()
    await notice.getByText('未发现差异').waitFor()
  }
})

test('where the options left out the only difference, no result says that the documents agree', async () => {
  const service = await startWebService()
  const [left, right] = ['100', '700'].map((price) => makeDocx(paragraph(`合同总价为${price}万元。`)))
  const names: [string, string] = ['a.docx', 'b.docx']
  const { id } = await service.api.compare({ left, right, names, config: { ignore_arabic_numeral: true } })
  const { share_key } = await service.api.call<ShareRecord>(`POST /share/${id}`)
  const { page } = await openBrowser(service, { signedIn: true })
  for (const address of [`#/diffResult/${id}`, `s/${share_key}`]) {
    await page.goto(address)
    expect(await page.locator('.result-notice').innerText()).toBe('除已忽略的差异外，未发现其他差异')
  }
})

test('a Word contract against its PDF, in both orders and reversed: the one difference, with the usual icon', async () => {
  const service = await startWebService()
  const clauses = (price: string) => [
    `本合同的总价款为人民币${price}万元整，其中已经包含了全部税费。`,
    '乙方应当按照下表交付设备，并且负责安装。',
  ]
  const rows = [
    ['名称', '数量', '单价'],
    ['主机', '2', '300'],
    ['备件', '5', '40'],
  ]
  const word = makeDocx(
    clauses('捌拾')
      .map((clause) => numbered(clause))
      .join('') + table(...rows),
  )
  const pdf = await typeset([...clauses('玖拾').map((clause, index) => `第${'一二'[index]}条 ${clause}`), ...rows])
  const wordFirst = await service.api.compare({ left: word, right: pdf, names: ['a.docx', 'b.pdf'] })
  const pdfFirst = await service.api.compare({ left: pdf, right: word, names: ['b.pdf', 'a.docx'] })
  expect([wordFirst.total_diff, pdfFirst.total_diff]).toEqual([1, 1])

  const { page, problems } = await openBrowser(service, { signedIn: true })
  for (const [address, wordSide, pdfSide] of [
    [`${wordFirst.id}`, 'left', 'right'],
    [`${pdfFirst.id}`, 'right', 'left'],
    [`${wordFirst.id}?reverse=true`, 'right', 'left'],
    [`${pdfFirst.id}?reverse=true`, 'left', 'right'],
  ]) {
    await page.goto('about:blank')
    await page.goto(`#/diffResult/${address}`)
    expect(await page.locator(`.${wordSide}-container .diff-active`).innerText()).toBe('捌拾万')
    await page.locator(`.${pdfSide}-container .annotation.active`).first().waitFor()
    await expect.poll(() => page.locator('polyline').count()).toBe(2)
    expect(await page.locator('.diff-control-item use').getAttribute('href')).toContain('icon-replace')
    // comments are the PDF's alone, on whichever side it stands
    const exports = (side: string) => page.locator(`.${side}-container .icon-export-comment-pdf`).count()
    expect([await exports(wordSide), await exports(pdfSide), await page.getByText('历史批注').count()]).toEqual([
      0, 1, 1,
    ])
  }
  expect(problems).toEqual([])
})

test("beside the list of differences, a price table's amounts leave room for its words", async () => {
  const service = await startWebService()
  const equalColumns = `<w:tblGrid>${'<w:gridCol w:w="1200"/>'.repeat(7)}</w:tblGrid>`
  const contract = (price: string) => {
    const goods = table(['1', '立式加工中心', 'HR-850V', '台', '4', price, '1,944,000.00'])
    return makeDocx(goods.replace('<w:tr>', `${equalColumns}$&`))
  }
  const [left, right] = [contract('1,268,000.00'), contract('1,269,000.00')]
  const { id } = await service.api.compare({ left, right, names: ['a.docx', 'b.docx'] })
  const { page } = await openBrowser(service, { signedIn: true })
  await page.goto(`#/diffResult/${id}`)
  await page.getByRole('button', { name: '差异点', exact: true }).click()
  await page.getByText('差异列表').waitFor()
  const words = page.locator('.left-container').getByText('立式加工中心')
  const linesOf = (cell: Element) => {
    const range = document.createRange()
    range.selectNodeContents(cell)
    return new Set([...range.getClientRects()].map(({ top }) => top)).size
  }
  await expect.poll(() => words.evaluate(linesOf)).toBeLessThan(4)
})

test('whoever reads on in a table with titles keeps the place when the window becomes narrower', async () => {
  const service = await startWebService()
  const titles = ['交货', '验收'].map((title) => paragraph(title, '<w:outlineLvl w:val="0"/>')).join('')
  const rows = Array.from({ length: 300 }, () => [cell(titles), '按附件'])
  const [left, right] = ['100', '150'].map((price) => makeDocx(paragraph(`${price}万元`) + table(...rows)))
  const { id } = await service.api.compare({ left, right, names: ['a.docx', 'b.docx'] })
  const { page } = await openBrowser(service, { signedIn: true })
  await page.goto(`#/diffResult/${id}`)
  await page.hover('.left-container .diff-active')

  // the second title of a row: with the first one out of sight, the browser keeps this one where it is
  const title = page.locator('.left-container h1').nth(301)
  const topInPane = () =>
    title.evaluate(
      (e) => e.getBoundingClientRect().top - (e.closest('.common-container')?.getBoundingClientRect().top ?? 0),
    )
  await page.mouse.wheel(0, (await topInPane()) - 2)
  await expect.poll(topInPane).toBeCloseTo(2, 0)
  await page.setViewportSize({ width: 1000, height: 800 })
  await expect.poll(topInPane).toBeCloseTo(2, 0)
})
