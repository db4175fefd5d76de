import type { ServiceOptions } from '@platform/service/ServiceOptions'
import { partition } from 'lodash-es'
import { expect, test } from 'vitest'
import type { BuildSettings } from '@/base/env'
import type { DiffRecord } from '@/session/protocol/DiffRecord'
import { fillerParagraphs, typeset } from './fixtures/typeset'
import { openBrowser, startWebService } from './harness/openBrowser'
import { makeContracts, resultPage } from './harness/resultSteps'
import { listRow } from './harness/uploadPair'

async function compareContracts(settings?: BuildSettings, options?: Partial<ServiceOptions>) {
  const service = await startWebService(options)
  const { id } = await service.api.compare({ ...(await makeContracts()), names: ['初稿.pdf', '终稿.pdf'] })
  const browser = await openBrowser(service, { signedIn: true, settings })
  return { service, id, ...browser, result: resultPage(browser.page) }
}

test('a reload or a pasted link restores the order of the documents, the filter, the difference and the marking', async () => {
  const { id, page, result, problems } = await compareContracts()
  await page.goto(`#/diffResult/${id}?reverse=TRUE`)
  await result.shows('1 / 5')
  await result.button('设置差异颜色').click()
  await page.getByText('仅高亮选中的差异').click()
  await result.filterBy('段落文字改动 3')
  await result.shows('1 / 3')
  await result.button('下一处').click()
  await result.shows('2 / 3')

  await page.reload()
  await result.shows('2 / 3')
  expect(await result.filterLabel()).toBe('段落差异 > 段落文字改动 3')
  expect(await result.column('left').innerText()).toContain('终稿.pdf')
  await result.button('设置差异颜色').click()
  expect(await page.getByLabel('仅高亮选中的差异').isChecked()).toBe(false)
  await result.button('差异点').click()
  await expect.poll(() => page.locator('.difference-item.active .unit-diff').textContent()).toBe('左：六十右：三十')

  // a header is outside the ordinary filter, so a link to it brings its own
  const link = page.url()
  await result.filterBy('页眉改动')
  await result.shows('1 / 1')
  const resultId = /resultId=(\d+)/.exec(page.url())?.[1]
  await page.goto(link)
  await result.shows('2 / 3')
  await page.goto('about:blank')
  await page.goto(`#/pdfDiffResult?compareId=${id}&resultId=${resultId}`)
  await result.shows('1 / 1')
  expect(await result.filterLabel()).toBe('页眉页脚差异 > 页眉改动 1')
  expect(problems).toEqual([])
})

test.each(['SAMBRO', 'ZOLTRA'])(
  '%s: a header that differs is shown where nothing else does, also after the list and a reload',
  async (APP_DIST) => {
    const service = await startWebService()
    const version = (price: string) => typeset(fillerParagraphs(12), { header: `采购合同 总价${price}万元` })
    const documents = { left: await version('100'), right: await version('700') }
    const { id } = await service.api.compare({ ...documents, config: { ignore_header_footer: false } })
    const { page, problems } = await openBrowser(service, { signedIn: true, settings: { APP_DIST } })
    const result = resultPage(page)
    const showsHeader = async () => {
      await result.shows('1 / 1')
      expect(await result.filterLabel()).toBe('页眉页脚差异 > 页眉改动 1')
    }
    await page.goto(`#/diffResult/${id}`)
    await showsHeader()

    await result.button('差异点').click()
    await page.locator('.type-picker .el-select').click()
    await page.getByRole('option', { name: '全部类型 (0)' }).click()
    await page.keyboard.press('Escape')
    await showsHeader()
    await page.getByRole('complementary').getByRole('button', { name: '关闭', exact: true }).click()
    await page.reload()
    await showsHeader()
    expect(problems).toEqual([])
  },
)

test('types ticked in the list survive a reload, and the toolbar takes the filter back from them', async () => {
  const { id, page, result, problems } = await compareContracts()
  await page.goto(`#/diffResult/${id}`)
  await result.shows('1 / 5')
  await result.button('差异点').click()
  await page.locator('.type-picker .el-select').click()
  await page.getByRole('option', { name: '段落新增' }).click()
  await expect.poll(result.filterLabel).toBe('段落差异 > 段落新增 1')
  await page.getByRole('option', { name: '章节删除' }).click()
  await page.keyboard.press('Escape')
  await result.shows('1 / 2')
  await result.button('下一处').click()
  await result.shows('2 / 2')

  await page.reload()
  await result.shows('2 / 2')
  await page.locator('.difference-item.active').getByText('争议期间').waitFor()
  expect(await result.filterLabel()).toBe('筛选')
  await result.filterBy('5')
  await result.shows('1 / 5')
  expect(problems).toEqual([])
})

test('the list narrows by type and hands its difference back; the outline filters by chapter and pairs by hand', async () => {
  const { id, page, result, problems } = await compareContracts()
  await page.goto(`#/diffResult/${id}`)
  await result.shows('1 / 5')

  await result.button('差异点').click()
  // the list itself scrolls only to an entry that is out of sight, or below the customer-service bar
  await page.setViewportSize({ width: 1280, height: 600 })
  await page.locator('.difference-item .heading').first().click()
  await page.keyboard.press('ArrowDown')
  await result.shows('2 / 5')
  await page.waitForTimeout(300)
  expect(await page.locator('.difference-list').evaluate((list) => list.scrollTop)).toBe(0)
  await page.setViewportSize({ width: 1280, height: 800 })

  await page.locator('.type-picker .el-select').click()
  await page.getByRole('option', { name: '段落文字改动 (3)' }).click()
  await page.keyboard.press('Escape')
  await result.shows('1 / 3')
  await page.keyboard.press('ArrowDown')
  await result.shows('2 / 3')
  await page.locator('.unit-diff').last().click()
  await result.shows('3 / 3')
  expect(page.url()).toContain('activeTypes=chars_change')
  await page.getByRole('complementary').getByRole('button', { name: '关闭', exact: true }).click()
  await result.shows('5 / 5')

  await result.button('目录').click()
  await result.openChapter('验收办法')
  await result.button('手动匹配').click()
  await page.locator('.syllabus-pair-dialog .el-select').click()
  await page.getByRole('option', { name: '第一章 价款' }).click()
  await result.button('确认').click()
  await expect.poll(result.pageNumbers).toEqual(['2', '1'])

  const ofChapter = page.getByRole('checkbox', { name: '仅查看所选中章节比对结果' })
  const toggleChapter = () => page.getByText('仅查看所选中章节比对结果').click()
  await toggleChapter()
  await result.shows('1 / 1')
  await result.openChapter('第三章 争议')
  await result.shows('1 / 2')
  await page.keyboard.press('ArrowDown')
  await result.shows('2 / 2')
  await toggleChapter()
  await expect.poll(() => page.locator('.diff-control-nav .total').innerText()).toBe('5')
  await toggleChapter()
  await result.shows('1 / 2')
  await result.filterBy('段落文字改动 3')
  await result.shows('1 / 3')
  expect(await ofChapter.isChecked()).toBe(false)
  expect(problems).toEqual([])
})

test('by the keyboard, the filter and the outline are entered and left', async () => {
  const { id, page, result, problems } = await compareContracts()
  await page.goto(`#/diffResult/${id}`)
  await result.shows('1 / 5')
  const focused = (within: string) => page.locator(`${within}:focus`).waitFor()

  await page.locator('.filter-button').press('Enter')
  await focused('.diff-type-filter-dropdown button')
  await page.keyboard.press('Escape')
  await focused('.filter-button')
  await page.locator('.diff-type-filter-dropdown').waitFor({ state: 'hidden' })
  await page.keyboard.press('Enter')
  await focused('.diff-type-filter-dropdown button')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await expect.poll(result.filterLabel).toBe('段落差异 > 段落新增 1')

  await result.button('目录').press('Enter')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Escape')
  await focused('.syllabus-trigger')
  await page.locator('.syllabus-content').waitFor({ state: 'hidden' })
  expect(problems).toEqual([])
})

test('KOSMAR: an ignored difference is stepped over, stays ignored, and can be restored', async () => {
  const { service, id, page, result } = await compareContracts({ APP_DIST: 'KOSMAR' })
  const ignored = () => service.api.call<unknown[]>(`GET /compare/${id}/disregard`)
  async function toggle(icon: string) {
    await page.mouse.move(0, 0)
    await page.locator('.diff-control-item.active').hover()
    await page.locator(`.svg-font-icon.${icon}`).click()
  }
  await page.goto(`#/diffResult/${id}`)
  await result.shows('1 / 5')
  await result.button('下一处').click()
  await result.shows('2 / 5')

  service.faults.add({ call: /^PUT .*disregard/, times: 1, fail: { status: 500, message: '保存失败' } })
  await toggle('icon-ignore')
  await page.getByText('保存失败').waitFor()
  expect(await page.locator('.is-ignore-diff').count()).toBe(0)
  await toggle('icon-ignore')
  await expect.poll(ignored).toHaveLength(1)

  await page.reload()
  await result.shows('2 / 5')
  await page.locator('.is-ignore-diff').waitFor()
  await result.button('上一处').click()
  await result.shows('1 / 5')
  await result.button('下一处').click()
  await result.shows('3 / 5')

  await result.button('差异点').click()
  await page.locator('.unit-diff').nth(1).click()
  await result.shows('2 / 5')
  await toggle('icon-ignore-revert')
  await expect.poll(ignored).toEqual([])
  await page.locator('.is-ignore-diff').waitFor({ state: 'detached' })

  // the server takes the whole list, so a second one must not go out without the first
  let save = () => {}
  service.faults.add({
    call: /^PUT .*disregard/,
    times: 1,
    delay: new Promise<void>((resolve) => {
      save = resolve
    }),
  })
  await toggle('icon-ignore')
  await result.button('下一处').click()
  await result.shows('3 / 5')
  await toggle('icon-ignore')
  save()
  await expect.poll(ignored).toHaveLength(2)

  // another window has ignored one more since
  await service.api.call(`PUT /compare/${id}/disregard`, { diff_ids: [...(await ignored()), 5] })
  await toggle('icon-ignore-revert')
  await expect.poll(ignored).toHaveLength(2)
  expect(await ignored()).toContain(5)
})

test('KOSMAR: a window whose comparison has been run again ignores none of the new differences, and loads them', async () => {
  const { service, id, page, result } = await compareContracts({ APP_DIST: 'KOSMAR' })
  await page.goto(`#/diffResult/${id}`)
  await result.shows('1 / 5')
  for (const position of ['2 / 5', '3 / 5', '4 / 5']) {
    await result.button('下一处').click()
    await result.shows(position)
  }

  // without the chapter's title, the court takes the fourth place
  await service.api.call(`POST /launch-compare/${id}`, { config: { ignore_chapter_title: true } })
  await service.api.ended(id)
  await page.locator('.diff-control-item.active').hover()
  await page.locator('.svg-font-icon.icon-ignore').click()
  await page.getByText('比对已重新解析').waitFor()
  await result.shows('1 / 4')
  expect(await service.api.call(`GET /compare/${id}/disregard`)).toEqual([])
})

test('of ten comparisons opened while the one before still loads, the last is shown and nothing else', async () => {
  const { service, id: last, page, result, problems } = await compareContracts()
  const [left, right] = await Promise.all([typeset(['# 其他', '甲方付款。']), typeset(['# 其他', '乙方付款。'])])
  const { id: other } = await service.api.compare({ left, right, names: ['其他.pdf', '其他.pdf'] })
  let release = () => {}
  const delay = new Promise<void>((resolve) => {
    release = resolve
  })

  // Each is left at another stage. Two answers stay out: a browser has only six connections to wait on.
  service.faults.add({ call: new RegExp(`^GET /compares/${other}/data`), times: 1, delay })
  service.faults.add({
    call: new RegExp(`^GET /compares/${other}/files/.*/syllabus`),
    times: 1,
    delay,
    fail: { status: 500 },
  })
  await page.goto('#/projectList')
  const stages = [/\/data$/, /compares\/\d+\?/, /download_pdf/]
  for (let round = 0; round < 9; round++) {
    const reached = page.waitForRequest(stages[round % stages.length])
    await page.goto(`#/diffResult/${round % 2 ? last : other}`)
    await reached
  }
  await page.goto(`#/diffResult/${last}`)
  await result.shows('1 / 5')
  const late = page.waitForResponse((response) => response.status() === 500)
  release()
  await late

  await result.button('下一处').click()
  await result.shows('2 / 5')
  await result.button('目录').click()
  expect(await page.locator('body').innerText()).not.toContain('其他')
  expect(await page.getByRole('alert').count()).toBe(0)
  // one of the library and one of the engine per document
  await expect.poll(() => page.workers().length).toBe(4)
  expect(problems.filter((problem) => !problem.includes('status of 500'))).toEqual([])
})

test('a result that cannot be loaded says so and can be tried again; a missing outline stops nothing', async () => {
  const { service, id, page, result } = await compareContracts()
  service.faults.add({ call: /^GET \/compares\/\d+$/, times: 1, fail: { status: 500, message: '服务器繁忙' } })
  service.faults.add({ call: /syllabus/, times: 1, fail: { status: 500, message: '目录不可用' } })
  await page.goto(`#/diffResult/${id}`)
  await page.locator('.el-result').getByText('服务器繁忙').waitFor()
  await result.button('返回').waitFor()
  await result.button('重试').click()
  await page.getByText('目录不可用').waitFor()
  await result.shows('1 / 5')
})

test('differences that failed to load are not taken for documents that agree', async () => {
  const { service, page, result } = await compareContracts()
  const { left } = await makeContracts()
  const { id } = await service.api.compare({ left, right: left, names: ['初稿.pdf', '副本.pdf'] })
  service.faults.add({ call: /^GET \/compares\/\d+\/data/, times: 1, fail: { status: 500, message: '服务器繁忙' } })
  await page.goto(`#/diffResult/${id}`)
  const notice = page.locator('.result-notice')
  expect(await notice.innerText()).toContain('服务器繁忙')
  await result.button('重试').click()
  await notice.getByText('未发现差异').waitFor()
})

test('one main file against several: the first finished one opens, and the choice goes into the address', async () => {
  const { service, id, page, result } = await compareContracts()
  const { left } = await makeContracts()
  const { id: same } = await service.api.compare({ left, right: left, names: ['初稿.pdf', '副本.pdf'] })
  const data = [
    { id: 99, status: 2, file2_name: '未完.pdf' },
    { id, status: 3, file2_name: '终稿.pdf' },
    { id: same, status: 3, file2_name: '副本.pdf' },
  ]
  await page.route('**/otm-common/compares?container_id=7', (route) => route.fulfill({ json: { status: 'ok', data } }))
  await page.goto('#/otmDiffResult/7?cmpId=1234')
  await result.shows('1 / 5')

  await page.locator('.change-compare-file .el-select').click()
  expect(await page.getByRole('option', { name: '未完.pdf 比对中' }).isDisabled()).toBe(true)
  await page.getByRole('option', { name: '副本.pdf' }).click()
  await page.waitForURL(new RegExp(`/7\\?cmpId=${same}$`))
  await expect.poll(result.filterLabel).toBe('所有差异点 0')
  expect(await page.locator('.change-compare-file').innerText()).toContain('副本.pdf')
})

test('a one-to-many result that was left before its files were listed says nothing when that fails', async () => {
  const { service, page } = await compareContracts()
  let fail = () => {}
  const delay = new Promise<void>((resolve) => {
    fail = resolve
  })
  service.faults.add({ call: /otm-common\/compares/, delay, fail: { status: 500, message: '服务器繁忙' } })
  const asked = page.waitForRequest(/otm-common\/compares/)
  await page.goto('#/otmDiffResult/7')
  const late = await asked
  await page.goto('#/projectList')
  await listRow(page, '初稿.pdf').waitFor()
  fail()
  await late.response()
  await expect(page.getByText('服务器繁忙').waitFor({ timeout: 1000 })).rejects.toThrow()
})

test('one-to-many, opened before any file has finished: the first to finish is chosen, or tried again', async () => {
  const { service, page, result } = await compareContracts()
  const parent = (
    await service.api.call<{ id: number }>('POST /compare/create-folder', { folder1: '旧', folder2: '新' })
  ).id
  const contracts = await makeContracts()
  const failed = await service.api.upload({ ...contracts, right: Uint8Array.of(1), fields: { parent } })
  await service.api.ended(failed, parent)
  const other = await page.context().newPage()
  await page.clock.install()
  // the pairs as the server saw them while the second was still running
  const data = [
    { id: failed, status: 4 },
    { id: failed + 1, status: 2 },
  ]
  for (const each of [page, other]) {
    await each.route('**/otm-common/compares*', (route) => route.fulfill({ json: { status: 'ok', data } }), {
      times: 1,
    })
    await each.goto(`#/otmDiffResult/${parent}`)
    await each.getByText('比对结果加载失败').waitFor()
  }
  await service.api.ended(
    await service.api.upload({ ...contracts, names: ['a.pdf', '终稿.pdf'], fields: { parent } }),
    parent,
  )

  await resultPage(other).button('重试').click()
  await resultPage(other).shows('1 / 5')
  await page.clock.fastForward(60_000)
  await page.locator('.change-compare-file .el-select').click()
  await page.getByRole('option', { name: '终稿.pdf 比对成功' }).click()
  await result.shows('1 / 5')
})

test('ZOLTRA: a link to a header difference shows it, also after a reload and beside types that are no entry', async () => {
  const { service, page, result } = await compareContracts({ APP_DIST: 'ZOLTRA' })
  const { id } = await service.api.compare({ ...(await makeContracts()), config: { ignore_header_footer: false } })
  const { result: differences } = await service.api.call<{ result: DiffRecord[] }>(`GET /compares/${id}/data`)
  const [[header], [other]] = partition(differences, ({ sub_diff_type }) => sub_diff_type === 'page_header')
  for (const filter of ['', `&type=category&activeTypes=page_header_change&activeTypes=${other.type}`]) {
    await page.goto('about:blank')
    await page.goto(`#/diffResult/${id}?resultId=${header.id}${filter}`)
    await result.shows('1 / 1')
    await page.reload()
    await result.shows('1 / 1')
  }

  // types that are no entry change nothing where the address names no difference
  await page.goto('about:blank')
  await page.goto(`#/diffResult/${id}?type=category&activeTypes=${other.type}&activeTypes=page_header_change`)
  await result.shows('1 / 5')

  // the list shows headers, which the toolbar's tab leaves out
  await result.button('差异点').click()
  await page.locator('.type-picker .el-select').click()
  await page.getByRole('option', { name: '页眉改动 (1)' }).click()
  await page.keyboard.press('Escape')
  await result.shows('1 / 1')
  await page.getByRole('complementary').getByRole('button', { name: '关闭', exact: true }).click()
  await result.shows('1 / 5')
})

test('ELDRIN: the embedding page is told when the result is ready, and decides where "back" leads', async () => {
  const { id, page, context, result } = await compareContracts({ APP_DIST: 'ELDRIN' })
  const events: string[] = []
  await page.exposeFunction('noteEvent', (event: string) => events.push(event))
  await page.addInitScript('parent = { postMessage: ({ event }) => event && noteEvent(event) }')
  await page.goto(`#/diffResult/${id}?backUrl=/elsewhere`)
  await result.shows('1 / 5')

  const download = page.waitForEvent('download')
  await result.button('下载比对结果').click()
  expect((await download).suggestedFilename()).toMatch(/\.xlsx$/)
  await result.button('返回').click()
  await expect.poll(() => events).toEqual(['tavrelle-compare-ready', 'tavrelle-go-back'])
  expect(page.url()).toContain(`#/diffResult/${id}`)

  // nobody hears a page of its own
  const alone = await context.newPage()
  await alone.goto(`#/diffResult/${id}`)
  await resultPage(alone).shows('1 / 5')
  await resultPage(alone).button('返回').click()
  await listRow(alone, '.pdf').waitFor()
})

test('the demo opens without signing in, and offers nothing that needs a server', async () => {
  const { page, problems } = await openBrowser(await startWebService())
  await page.goto('#/diffResultDemo?resultId=6')
  await resultPage(page).shows('6 / 41')
  expect(await page.getByRole('button', { name: /^(返回|分享|导出|差异点|设置)/ }).count()).toBe(0)
  expect(problems).toEqual([])
})
