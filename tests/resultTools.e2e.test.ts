import type { ServiceOptions } from '@platform/service/ServiceOptions'
import { createCapability } from '@viewer/core/viewerUtils'
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { FileComment } from '@/session/protocol/FileComment'
import { makeSupplyContracts, PLACES } from './fixtures/supplyContracts'
import { createRepeatProject } from './harness/createRepeatProject'
import { boxOf } from './harness/hostPage'
import { launchDesktop } from './harness/launchDesktop'
import { type BrowserOptions, openBrowser, startWebService } from './harness/openBrowser'
import { confirm, toast } from './harness/pageSteps'
import { resultPage } from './harness/resultSteps'
import { holdScan, userButton } from './harness/signInSteps'
import { listRow } from './harness/uploadPair'

const contracts = await makeSupplyContracts()

async function openResult(options: BrowserOptions & Partial<ServiceOptions> & { query?: string; as?: string } = {}) {
  const service = await startWebService({ config: options.config })
  const api = options.as ? await service.signInAs(options.as) : service.api
  const { id } = await api.compare({ ...contracts, names: ['初稿.pdf', '终稿.pdf'] })
  const browser = await openBrowser(service, { signedIn: api, ...options })
  const result = resultPage(browser.page)
  await browser.page.goto(`#/diffResult/${id}?${options.query ?? ''}`)
  await result.shows('1 / 3')
  return { service, api, id, ...browser, result, left: result.column('left'), right: result.column('right') }
}

/** A box of a page, given in points, in pixels of the window. */
async function onScreen(column: Locator, pageNumber: number, [x0, y0, x1, y1]: readonly number[]) {
  const { x, y, width } = await boxOf(column.locator(`.page[data-page-number="${pageNumber}"] .canvasWrapper`))
  const scale = width / 595
  return { left: x + x0 * scale, top: y + y0 * scale, right: x + x1 * scale, bottom: y + y1 * scale }
}

async function dragBox(column: Locator, pageNumber: number, place: readonly number[]) {
  const { left, top, right, bottom } = await onScreen(column, pageNumber, place)
  const { mouse } = column.page()
  await mouse.move(left + 1, top + 1)
  await mouse.down()
  await mouse.move(right - 1, bottom - 1, { steps: 4 })
  await mouse.up()
}

const boxButton = (column: Locator, title: string) =>
  column.locator(`.control-bar-wrapper.show [title="${title}"]`).last()
const clipboard = (page: Page) => page.evaluate(() => navigator.clipboard.readText())

async function zoomIn(column: Locator) {
  const paper = column.locator('.page .canvasWrapper').first()
  const before = (await boxOf(paper)).width
  await column.locator('[data-id="viewerContainer"]').hover({ position: { x: 20, y: 150 } })
  await column.page().keyboard.down('Control')
  await column.page().mouse.wheel(0, -100)
  await column.page().keyboard.up('Control')
  await expect.poll(async () => (await paper.boundingBox())?.width).toBeGreaterThan(before)
}

async function search(column: Locator, word: string) {
  const field = column.page().getByPlaceholder('请输入关键词')
  if (!(await field.isVisible())) await column.getByRole('button', { name: '搜索' }).click()
  await field.fill(word)
  await field.press('Enter')
}

async function expectHit(column: Locator, line: string, pageNumber: number) {
  await column.page().getByText(line).waitFor()
  const hit = column.locator(`.page[data-page-number="${pageNumber}"] .search-result.current-hit`)
  await expect.poll(async () => (await hit.boundingBox())?.y).toSatisfy((y: number) => y > 40 && y < 700)
  return hit
}

test('searches, also by a share link, and copies what a box covers, also on a rotated page', async () => {
  const { service, id, page, result, left, problems } = await openResult()
  await dragBox(left, 1, PLACES.price)
  await boxButton(left, '复制').click()
  await expect.poll(() => clipboard(page)).toBe('捌拾万元整')

  await search(left, '违约责任')
  await expectHit(left, '第 1 项，共匹配2项', 1)
  await result.button('下一项').click()
  await expectHit(left, '第 2 项，共匹配2项', 14)
  expect(await left.locator('.search-result').count()).toBe(1)
  await search(left, 'upright')
  await page.getByText('全部高亮显示').click()
  await expect.poll(() => left.locator('.search-result').count()).toBe(2)
  await page.getByText('匹配大小写').click()
  const hit = await boxOf(await expectHit(left, '第 1 项，共匹配1项', 14))
  const word = await onScreen(left, 14, PLACES.turned)
  expect(Math.hypot(hit.x - word.left, hit.y - word.top)).toBeLessThan(6)
  await result.button('关闭').click()
  await page.getByPlaceholder('请输入关键词').waitFor({ state: 'detached' })
  await dragBox(left, 14, PLACES.turned)
  await boxButton(left, '复制').click()
  await expect.poll(() => clipboard(page)).toBe('捌拾万元整\r\nupright')

  // the answer for the first word comes last
  const slow = createCapability<void>()
  service.faults.add({ call: /search/, times: 1, delay: slow.promise })
  const late = page.waitForResponse(/word=words/)
  await search(left, 'words')
  await page.getByRole('status').getByText('加载中...').waitFor()
  await search(left, '逾期')
  await page.getByText('共匹配4项').waitFor()
  slow.resolve()
  await late
  await result.button('下一项').click()
  await expectHit(left, '第 2 项，共匹配4项', 1)

  // neither another difference nor Escape takes the marks away
  await result.button('下一处').click()
  await result.shows('2 / 3')
  await expect.poll(() => left.locator('.search-result').count()).toBe(4)
  await page.getByPlaceholder('请输入关键词').press('Escape')
  await page.getByPlaceholder('请输入关键词').waitFor({ state: 'detached' })
  expect(await left.locator('.search.active').count()).toBe(0)
  expect(await left.locator('.search-result').count()).toBe(4)
  expect(problems).toEqual([])

  service.faults.add({ call: /search/, times: 1, fail: { status: 500, message: '搜索失败' } })
  await search(left, '货款')
  await toast(page, '搜索失败')
  expect(await page.getByText('共匹配').count()).toBe(0)

  const { share_key } = await service.api.call<{ share_key: string }>(`POST /share/${id}`)
  const visitor = await openBrowser(service)
  await visitor.page.goto(`s/${share_key}`)
  await resultPage(visitor.page).shows('1 / 3')
  const shared = resultPage(visitor.page).column('right')
  await dragBox(shared, 1, PLACES.price)
  await search(shared, '违约责任')
  await expectHit(shared, '第 1 项，共匹配2项', 1)
  expect(await visitor.page.locator('.tools-box, .comments-control-bar').count()).toBe(0)
})

test('a marked paragraph shows and copies its characters', async () => {
  const { page, left, problems } = await openResult({ config: { full_copy_text: true } })
  await left.locator('.diff-box.active').hover()
  await left.locator('.copy-ocr').click()
  await expect.poll(() => clipboard(page)).toBe('本合同总价款为人民币捌拾万元整，其中已经包含了全部税费。')
  await left.locator('.check-ocr').click()
  await left.locator('.annotation.ocr-show').waitFor()
  expect(problems).toEqual([])
})

test('a thread is written, answered, edited and deleted, and a later comparison of the file has it as history', async () => {
  const { service, api, id, page, result, left, problems } = await openResult()
  const place = [70, 700, 300, 716]
  const [field, marker] = [
    page.getByPlaceholder('请输入批注内容').locator('visible=true'),
    page.locator('.diff-comment'),
  ]
  const texts = () => page.locator('.comment-text').allInnerTexts()
  const send = async (text: string) => {
    await field.fill(text)
    await field.press('Control+Enter')
  }

  await dragBox(left, 1, place)
  await boxButton(left, '添加批注').click()
  await send('  ')
  await toast(page, '当前未输入内容')
  await field.fill('<b>利息</b>太高')
  await field.press('ArrowDown')
  await field.press('Backspace')
  await field.pressSequentially('低')
  expect(problems).toEqual([])
  service.faults.add({ call: /POST \/pdf/, times: 1, fail: { status: 500, message: '保存失败' } })
  await field.press('Control+Enter')
  await toast(page, '保存失败')
  await field.press('Control+Enter')
  await toast(page, '创建批注成功')
  expect(await left.locator('.tools-box').count()).toBe(0)

  const offBy = async () => Math.abs((await boxOf(marker)).y - (await onScreen(left, 1, place)).top)
  await expect.poll(offBy).toBeLessThan(4)
  await zoomIn(left)
  await page.mouse.wheel(0, 80)
  await expect.poll(offBy).toBeLessThan(4)
  await page.mouse.wheel(0, 2000)
  await expect.poll(async () => (await boxOf(marker)).y).toBeLessThan(0)
  await page.keyboard.press('Tab')
  await marker.focus()
  await expect.poll(offBy).toBeLessThan(4)

  // at the window's end, beyond which the answer must not push the card
  await page.mouse.wheel(0, (await boxOf(marker)).y - 680)
  await expect.poll(async () => (await boxOf(marker)).y).toBeGreaterThan(650)
  await marker.click()
  await left.locator('.comment-result').waitFor()
  await field.fill('同意')
  for (const key of ['Tab', 'Enter']) await page.keyboard.press(key)
  await expect.poll(texts).toEqual(['<b>利息</b>太低', '同意'])
  expect(await page.evaluate(() => document.documentElement.scrollTop)).toBe(0)
  await result.button('编辑').last().click()
  await send('不同意')
  await expect.poll(texts).toEqual(['<b>利息</b>太低', '不同意'])
  await result.button('删除').first().click()
  await expect.poll(texts).toEqual(['不同意'])
  await send('请核对\n'.repeat(30))
  await send('已核对')
  await expect.poll(async () => (await boxOf(page.getByText('已核对'))).y).toBeLessThan((await boxOf(field)).y)

  await marker.click()
  await field.waitFor({ state: 'detached' })
  const colleague = await service.signInAs('admin')
  const { file1_id } = await colleague.call<{ file1_id: number }>(`GET /compares/${id}`)
  const [thread] = await colleague.call<FileComment[]>(`GET /pdf/${file1_id}/comment`)
  await colleague.call(`POST /pdf/${file1_id}/comment/${thread.id}`, { text: '请说明理由' })
  await marker.click()
  await page.getByText('请说明理由').waitFor()

  const later = await api.compare(contracts)
  await service.close()
  const restarted = await startWebService({ dataDir: service.dataDir })
  const { page: again } = await openBrowser(restarted, { signedIn: true })
  await again.goto(`#/diffResult/${later.id}`)
  await resultPage(again).shows('1 / 3')
  expect(await again.locator('.diff-comment').count()).toBe(0)
  await again.getByText('历史批注').click()
  await again.locator('.diff-comment').click()
  await again.getByText('不同意').waitFor()
  expect(await resultPage(again).button('删除').count()).toBe(0)
})

test('what is being written stays when the comment before it, or an earlier change to the same one, is stored', async () => {
  const { service, page, result, left } = await openResult()
  const [field, marker] = [
    page.getByPlaceholder('请输入批注内容').locator('visible=true'),
    page.locator('.diff-comment'),
  ]
  async function writeTwo(texts: string[], reopen: () => Promise<void>) {
    const answer = createCapability<void>()
    service.faults.add({ call: /^(POST|PUT) \/pdf/, times: 1, delay: answer.promise })
    await field.fill(texts[0])
    await field.press('Control+Enter')
    await reopen()
    await field.fill(texts[1])
    answer.resolve()
  }

  // on a difference, whose marks are drawn anew with each thread that is opened or closed
  await dragBox(left, 1, PLACES.price)
  await boxButton(left, '添加批注').click()
  const clickPaper = () =>
    left
      .locator('.canvasWrapper')
      .first()
      .click({ position: { x: 20, y: 20 } })
  await writeTwo(['利息太高', '违约金太低'], async () => {
    await clickPaper()
    await left.locator('.tools-box').hover()
    await boxButton(left, '添加批注').click()
  })
  // the first thread is looked at meanwhile, and a click beside it closes it alone
  await marker.click()
  await clickPaper()
  await expect.poll(() => field.count()).toBe(1)
  await left.locator('.tools-box').hover()
  await field.click()
  await page.keyboard.press('Control+Enter')
  await expect.poll(() => marker.count()).toBe(2)
  expect(await left.locator('.tools-box').count()).toBe(0)

  await marker.first().click()
  await result.button('编辑').click()
  await writeTwo(['利息偏高', '利息过高'], async () => {
    await result.button('取消').click()
    await result.button('编辑').click()
  })
  await result.button('发送').click()
  await page.locator('.comment-text').getByText('利息过高').waitFor()
})

test('a comment that is refused once its card has closed, or for lack of a session, is given back', async () => {
  const { service, page, left } = await openResult()
  async function comment(text: string) {
    await dragBox(left, 1, [70, 268, 300, 284])
    await boxButton(left, '添加批注').click()
    await page.getByPlaceholder('请输入批注内容').fill(text)
    await page.keyboard.press('Control+Enter')
  }
  const answer = createCapability<void>()
  const refusal = { status: 500, message: '服务器正忙' }
  service.faults.add({ call: /POST \/pdf/, times: 1, delay: answer.promise, fail: refusal })
  await comment('利息太高')
  await left
    .locator('.canvasWrapper')
    .first()
    .click({ position: { x: 20, y: 20 } })
  await page.getByPlaceholder('请输入批注内容').waitFor({ state: 'detached' })
  answer.resolve()
  await toast(page, /批注未保存，服务器正忙\s*利息太高/)

  holdScan(service)
  await service.api.call('POST /logout')
  await comment('违约金太低')
  await page.getByText('扫码').first().waitFor()
  await toast(page, /批注未保存，会话已过期，请重新登录\s*违约金太低/)
  await toast(page, '利息太高')
})

test('on a page opened by a p-token a comment names its writer, who can edit it after a reload, and others answer it', async () => {
  const { page, result, left } = await openResult({ query: 'p=granted' })
  await dragBox(left, 1, [70, 268, 300, 284])
  await boxButton(left, '添加批注').click()
  await left.locator('.author').getByText('本机用户').waitFor()
  await page.getByPlaceholder('请输入批注内容').fill('利息太高')
  await page.keyboard.press('Control+Enter')
  await toast(page, '创建批注成功')
  await page.reload()
  await page.locator('.diff-comment').click()
  await result.button('编辑').waitFor()

  // a visitor without a session reads and answers it
  const refusal = { status: 401, json: { status: 'error', type: 100, message: '用户未登录' } }
  await page.route('**/user/info*', (route) => route.fulfill(refusal))
  await page.reload()
  const refused = page.waitForResponse('**/user/info*')
  await page.locator('.diff-comment').click()
  await (await refused).finished()
  await page.getByText('利息太高').waitFor()
  await page.getByPlaceholder('请输入批注内容').fill('同意')
  await page.keyboard.press('Control+Enter')
  await page.locator('.comment-text').getByText('同意').waitFor()
  expect(await result.button('编辑').count()).toBe(0)
})

test.each([false, true])('two picked blocks are compared on their own (sides swapped: %s)', async (reverse) => {
  const config = { enable_show_prediction: true }
  const { service, page, result, left, right, problems } = await openResult({ query: `reverse=${reverse}`, config })
  const pickButtons = (column: Locator) => column.locator('.page[data-page-number="1"] .predict-annotation-check')
  const pickingSwitch = page.locator('.document-toolbar').getByText('局部对比')
  const dialog = page.locator('.part-diff-result-dialog')
  const marks = (side: string) => dialog.locator(`.diff-part.${side} .diff-result-item span`)

  await pickingSwitch.click()
  // beside the text, which it would cover
  const [firstButton, firstBlock] = [pickButtons(left).first(), left.locator('.predict-annotation').first()]
  const { x, width } = await boxOf(firstBlock)
  expect((await boxOf(firstButton)).x).toBeGreaterThan(x + width)
  await pickButtons(left).nth(1).click()
  await zoomIn(left)
  await result.button('下一处').click()
  await result.shows('2 / 3')
  await expect.poll(() => left.locator('.annotation-control-bar.selected').count()).toBe(1)
  expect(await pickButtons(left).count()).toBe(4)
  await pickButtons(right).nth(2).click()
  await confirm(page)
  await dialog.locator('polyline').first().waitFor({ state: 'attached' })
  // the left paragraph has two lines, the right one only one
  const rows = (side: string) =>
    marks(side).evaluateAll(
      (spans) => new Set(spans.map((span) => Math.round(span.getBoundingClientRect().top / 8))).size,
    )
  expect([await rows('left'), await rows('right')]).toEqual([2, 1])
  await dialog.locator('.el-dialog__headerbtn').click()

  await pickButtons(left).nth(3).click()
  await pickButtons(right).nth(0).click()
  await toast(page, '段落和表格无法进行交叉比对')
  for (const column of [left, right]) await pickButtons(column).nth(3).click()
  await page.getByText('确认这两个表格进行比对?').waitFor()
  await confirm(page)
  await expect.poll(() => marks('left').count()).toBe(1)
  await dialog.locator('.el-dialog__headerbtn').click()
  expect(problems).toEqual([])

  service.faults.add({ call: /elements-compare/, fail: { status: 500, message: '比对失败' } })
  for (const column of [left, right]) await pickButtons(column).nth(3).click()
  await confirm(page)
  await dialog.getByText('比对结果加载失败').waitFor()
  // by the keyboard: a toast slides over this button, and stays for as long as the pointer is on it
  await dialog.locator('.el-dialog__headerbtn').press('Enter')

  await pickingSwitch.click()
  await expect.poll(() => page.locator('.predict-annotation').count()).toBe(0)
  await right.getByRole('button', { name: '识别结果' }).click()
  await right.locator('.annotation-label').first().waitFor()
  await right.locator('.annotation-label', { hasText: '表格' }).click()
  await page.locator('.predict-element-data-dialog').getByText('"type": "table"').waitFor()
})

/** The share of a mark's width under which its picture has ink, and the picture's pixels per CSS pixel. */
const inkUnder = (mark: Locator) =>
  mark.evaluate((span) => {
    const canvas = span.closest('.block-image')?.querySelector('canvas')
    if (!canvas) throw new Error('The mark has no picture')
    const [box, frame] = [span.getBoundingClientRect(), canvas.getBoundingClientRect()]
    const scale = canvas.width / frame.width
    const pixels = canvas.getContext('2d')?.getImageData(0, 0, canvas.width, canvas.height).data ?? []
    const inked = Array.from({ length: canvas.width }, (_, x) => x).filter((x) =>
      Array.from({ length: canvas.height }, (_, y) => pixels[4 * (y * canvas.width + x)]).some((red) => red < 128),
    )
    const inside = inked.filter((x) => x >= (box.left - frame.left) * scale && x <= (box.right - frame.left) * scale)
    return { share: inside.length / (box.width * scale), scale }
  })

test.each([1, 2])('ZOLTRA shows only the differences, as pictures (pixel ratio %i)', async (pixelRatio) => {
  const { page, result, left, right, problems } = await openResult({ settings: { APP_DIST: 'ZOLTRA' }, pixelRatio })
  const modeSwitch = page.locator('.display-switch').last()
  const position = page.locator('.diff-control-nav:visible').getByRole('textbox')
  const expectPictured = async (number: string) => {
    await expect.poll(() => position.inputValue(), { timeout: 45_000 }).toBe(number)
    await expect.poll(() => page.locator('polyline[data-side]').count()).toBe(2)
    await expect.poll(() => page.locator('.diff-result-item.active span:visible').count()).toBe(2)
  }

  await modeSwitch.click()
  await expectPictured('1')
  await page.keyboard.press('ArrowDown')
  await expectPictured('2')
  await page.reload()
  await left.locator('.diff-container').first().waitFor()
  await expectPictured('2')
  // "10" stands alone in its row's middle
  const { share, scale } = await inkUnder(left.locator('.diff-result-item.active span'))
  expect(share).toBeGreaterThan(0.3)
  expect(scale).toBeCloseTo(pixelRatio, 1)

  await result.button('差异点').click()
  await page.locator('.unit-diff').last().click()
  await expectPictured('3')
  await page.locator('.display-switch').first().click()
  await expect.poll(() => right.locator('.diff-container:visible').count()).toBe(1)
  await expectPictured('3')

  await modeSwitch.click()
  await result.shows('3 / 3')
  const firstPages = page.locator('[data-page-number="1"]')
  const [leftWidth, rightWidth] = await firstPages.evaluateAll((pages) => pages.map(({ clientWidth }) => clientWidth))
  expect(leftWidth).toBe(rightWidth)
  expect(problems).toEqual([])
})

test.each(['SAMBRO', 'ZOLTRA', 'BRAVOSIN'])(
  '%s: one row holds all controls, none covered, and both documents start level, beside the list too',
  async (APP_DIST) => {
    const config = { enable_show_prediction: true }
    const { id, page, result } = await openResult({ settings: { APP_DIST }, as: 'admin', config })
    const controls = page.locator(
      '.document-toolbar :is(button, input[inputmode], .el-switch, .display-switch):visible',
    )
    const covered = () =>
      controls.evaluateAll((all) =>
        all
          .filter((control) => {
            const { left, right, top, height } = control.getBoundingClientRect()
            const isOwn = (x: number) => control.contains(document.elementFromPoint(x, top + height / 2))
            return right - left < 18 || !isOwn(left + 3) || !isOwn(right - 3)
          })
          .map(({ outerHTML }) => outerHTML),
      )
    const starts = () =>
      page.locator('.viewer').evaluateAll((all) => all.map((each) => each.getBoundingClientRect().top))
    const expectOrder = async () => {
      await expect.poll(covered).toEqual([])
      const [left, right] = await starts()
      expect(left).toBe(right)
      expect(await page.locator('.document-toolbar').evaluateAll((all) => all.map((bar) => bar.clientHeight))).toEqual([
        39, 39,
      ])
      expect(await page.locator('.filter-button').innerText()).toMatch(/^(所有差异点 )?3$/)
    }
    await expectOrder()
    await result.button('差异点').click()
    await page.locator('.unit-diff').first().waitFor()
    await expectOrder()

    // the service itself takes no scans, whose toolbars say so
    await page.route(`**/compares/${id}/data*`, async (route) => {
      const response = await route.fetch()
      const json = await response.json()
      json.data.result.push({ left_ocr: { 0: true }, right_ocr: { 0: true } })
      await route.fulfill({ response, json })
    })
    await page.reload()
    await result.button('差异点').click()
    await page.locator('.unit-diff').first().waitFor()
    await expect.poll(() => page.locator('.document-toolbar .ocr-tag').count()).toBe(2)
    await expectOrder()
  },
)

test('an administrator marks a difference wrong, keeps to the wrong ones whatever the filter, and pushes them', async () => {
  const { service, api, id, page, result, problems } = await openResult({ as: 'admin' })
  const toolbar = page.locator('.feedback-float-toolbar')
  const isWrong = () => toolbar.getByRole('radio', { name: '错误' }).isChecked()
  for (const position of ['2 / 3', '3 / 3']) {
    await page.keyboard.press('ArrowDown')
    await result.shows(position)
    await toolbar.getByText('错误', { exact: true }).click()
    await expect.poll(isWrong).toBe(true)
    await toolbar.getByRole('radio', { name: '错误', disabled: false }).waitFor({ state: 'attached' })
  }
  await toolbar.getByText('只显示错误').click()
  await result.shows('1 / 2')
  await result.filterBy('段落文字改动 2')
  await result.shows('1 / 1')
  await result.filterBy('3')
  await result.shows('1 / 2')

  await api.compare({ ...contracts, names: ['无误.pdf', '终稿.pdf'] })
  await page.goto('#/projectList')
  await listRow(page, '无误.pdf').waitFor()
  await page.getByText('误报').click()
  await listRow(page, '无误.pdf').waitFor({ state: 'detached' })
  await listRow(page, '初稿.pdf').getByRole('button', { name: '比对结果' }).click()
  await result.shows('1 / 2')
  await toolbar.getByText('正确').click()
  await result.shows('1 / 1')
  await expect.poll(isWrong).toBe(true)
  expect(await api.call(`GET /datasets/${id}/feedback`)).toEqual({ wrong: [3] })

  await toolbar.getByText('拖动').hover()
  await page.mouse.down()
  await page.mouse.move(1275, 300, { steps: 3 })
  await page.mouse.up()
  const { x, width } = await boxOf(toolbar)
  expect(x + width).toBeCloseTo(1280, -0.5)
  await result.button('推送测试集').click()
  await result.button('不覆盖').click()
  await toast(page, '推送成功')
  expect(await api.call('GET /datasets')).toMatchObject({ total: 1 })
  expect(problems).toEqual([])

  service.faults.add({ call: /PUT \/datasets/, fail: { status: 500, message: '保存失败' } })
  await toolbar.getByText('正确').click()
  await toast(page, '保存失败')
  await expect.poll(isWrong).toBe(true)
})

async function dragDivider(page: Page) {
  for (const frame of ['.upper', '.lower'])
    await page.frameLocator(frame).locator('.annotation.active').first().waitFor()
  await page.locator('.split-line').hover()
  await page.mouse.down()
  await page.mouse.move(300, 250, { steps: 5 })
  await page.mouse.up()
  await page.mouse.move(300, 400)
  expect((await boxOf(page.locator('.upper'))).height).toBe(250)
}

test('two runs of a repeat check are merged into one list, or stand one above the other', async () => {
  const service = await startWebService({ config: { result_compare: true } })
  const files = { 'a.pdf': contracts.left, 'b.pdf': contracts.right }
  const [own] = (await createRepeatProject(service.api, files)).pairs
  const [other] = (await createRepeatProject(service.api, files)).pairs
  const { page, problems } = await openBrowser(service, { signedIn: true })
  const result = resultPage(page)
  const choose = async (mode: string) => {
    await result.button('展示方式').click()
    await page.getByText(mode).click()
    await page.locator('.result-compare .el-select').click()
    await page.getByRole('option', { name: `ID: ${other.id} /` }).click()
  }

  await page.goto(`#/repeatCheckResult/${own.id}`)
  await page.locator('.annotation.active').first().waitFor()
  const total = Number(await page.locator('.diff-control-nav .total').innerText())
  await choose('合并展示')
  await result.shows(`1 / ${2 * total}`)
  await result.button('下一处').click()
  await result.shows(`2 / ${2 * total}`)
  await page.reload()
  await result.shows(`2 / ${2 * total}`)
  await page.locator('.annotation.active.other-compare-result').first().waitFor()
  await result.button('展示方式').click()
  await result.button('复制差异点数据').click()
  await page.getByText('复制成功').waitFor()
  expect(JSON.parse(await page.evaluate(() => navigator.clipboard.readText()))).toMatchObject({ cmp_id: other.id })
  await page.getByText('只显示差异').click()
  await expect.poll(() => page.locator('.diff-control-item').count()).toBe(0)
  await page.getByText('只显示差异').click()
  await result.shows(`1 / ${2 * total}`)

  await page.locator('.result-compare .el-select').hover()
  await page.locator('.result-compare .el-select__clear').click()
  await result.shows(`1 / ${total}`)
  expect(page.url()).not.toContain('resultCompare')
  await choose('分栏展示')
  await dragDivider(page)
  // leaving a page cuts off the fonts that it was still loading
  expect(problems.filter((problem) => !/NetworkError.*assets\/fonts/.test(problem))).toEqual([])
})

test('the desktop client shows two results in frames', async () => {
  const service = await startWebService()
  await service.api.call('POST /user/service-agreement')
  const [one, other] = [await service.api.compare(contracts), await service.api.compare(contracts)]
  const { page } = await launchDesktop({ server: service.url })
  await userButton(page).waitFor()
  await page.evaluate(
    (hash) => location.assign(hash),
    `#/ResultCompareSplit?cmp1=${one.id}&cmp2=${other.id}&route=login`,
  )
  await dragDivider(page)
  await page.locator('.connect-bar').waitFor()
  for (const oncePerWindow of ['.window-toolbar', '.connect-bar']) {
    const counts = page.frames().map((frame) => frame.locator(oncePerWindow).count())
    expect(await Promise.all(counts), oncePerWindow).toEqual([1, 0, 0])
  }
  const roomForButtons = (frame: string) =>
    page
      .frameLocator(frame)
      .locator('.right-container')
      .evaluate((column) => getComputedStyle(column).getPropertyValue('--toolbar-inset-right'))
  expect([await roomForButtons('.upper'), await roomForButtons('.lower')]).toEqual(['90px', '0px'])
})
