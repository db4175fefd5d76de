import { dirname } from 'node:path'
import { strFromU8, unzipSync } from 'fflate'
import type { Locator, Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'
import type { CompareListQuery, CompareRecord } from '@/session/protocol/CompareRecord'
import type { Paged } from '@/session/request/types'
import { makeDocx, paragraph } from './fixtures/makeDocx'
import { makePdf } from './fixtures/makePdf'
import { GBK_PATH, makeZip } from './fixtures/makeZip'
import { launchDesktop } from './harness/launchDesktop'
import { openBrowser, startWebService } from './harness/openBrowser'
import { button, download } from './harness/pageSteps'
import { resultPage } from './harness/resultSteps'
import { signInByForm } from './harness/signInSteps'
import type { TestService } from './harness/startTestService'
import { type Documents, dropFiles, listLoaded, listRow, writeDocuments } from './harness/uploadPair'

const TIME_LIMIT = 240_000
const before = await makePdf({ pages: ['价款为100万元。'] })
const after = await makePdf({ pages: ['价款为700万元。'] })

const slot = (page: Page, index: number) => page.locator('.upload-slot:visible').nth(index)

/** Signs in by the account form, which every edition has. */
async function openList(client: string, service: TestService, APP_DIST: string) {
  await service.api.call('POST /user/service-agreement')
  const settings = { APP_DIST }
  const { page } =
    client === 'desktop'
      ? await launchDesktop({ server: service.url, settings })
      : await openBrowser(service, { settings })
  const address = client === 'desktop' ? page.url().split('#')[0] : service.url
  await page.goto('about:blank')
  await page.goto(`${address}#/account-login`)
  await signInByForm(page)
  await listLoaded(page)
  return page
}

async function chooseFiles(page: Page, documents: Documents) {
  for (const [index, path] of writeDocuments(documents).entries())
    await slot(page, index).locator('input').setInputFiles(path)
}

/** Waits for a toast and closes it. */
async function closeToast(page: Page, text: string) {
  const shown = page.locator('.el-notification').filter({ hasText: text }).last()
  await shown.locator('.el-notification__closeBtn').dispatchEvent('click')
}

/** Lets the call fail once under `start`: its message is shown and nothing is created. */
async function failOnce(page: Page, service: TestService, call: RegExp, start: () => Promise<void>) {
  const count = async () => (await service.api.call<{ total: number }>('POST /compares', {})).total
  const known = await count()
  service.faults.add({ call, times: 1, fail: { status: 500, message: '服务器正忙' } })
  await start()
  await closeToast(page, '服务器正忙')
  expect(await count()).toBe(known)
}

async function confirmPairs(page: Page, question: string) {
  await button(page.getByRole('dialog', { name: '文档比对确认' }), '开 始').click()
  await button(page.locator('.el-message-box:visible').filter({ hasText: question }), '是').click()
}

async function downloadArchive(page: Page, trigger: Locator) {
  const { name, bytes } = await download(page, () => trigger.click())
  return { name, parts: unzipSync(bytes) }
}

describe.each(['browser', 'desktop'])('in the %s', (client) => {
  test('two documents, then two folders whose pairs are corrected', { timeout: TIME_LIMIT }, async () => {
    const service = await startWebService()
    const page = await openList(client, service, 'DARVOL')
    const listed = async (query: CompareListQuery) =>
      (await service.api.call<Paged<CompareRecord>>('POST /compares', query)).items
    await button(page, '上传文档').click()
    await chooseFiles(page, { '旧.pdf': before, '新.pdf': after })
    const startDocuments = () => button(page, '开 始').click()
    await failOnce(page, service, /compares\/new/, startDocuments)
    await startDocuments()
    await button(listRow(page, '旧.pdf'), '比对结果').waitFor()

    // two have the name 合同A.pdf
    const paths = [...'ABCDEFGHIAJ'].map((letter, index) => `${index % 2 ? '附件/' : ''}合同${letter}.pdf`)
    const writeFolder = (name: string, content: Uint8Array, others: Documents) =>
      dirname(
        writeDocuments({ ...others, ...Object.fromEntries(paths.map((path) => [`${name}/${path}`, content])) })[0],
      )
    const left = writeFolder('去年', before, { '去年/租赁.pdf': before, '去年/说明.txt': '不是文档' })
    const right = writeFolder('今年', after, { '今年/lease.pdf': after, '今年/broken.pdf': 'no PDF' })
    await button(page, '上传文档').click()
    await page.getByRole('tab', { name: '上传文件夹' }).click()
    await slot(page, 0).locator('input').setInputFiles(left)
    await closeToast(page, '其他格式文档无法上传')
    await dropFiles(slot(page, 1), [right])

    await button(page, '下一步').click()
    await button(page, '取消').click()
    expect(await page.locator('.upload-slot.damaged').allInnerTexts()).toEqual([expect.stringContaining('今年')])
    async function next() {
      await button(page, '下一步').click()
      await button(page, '继续比对').click()
    }
    await failOnce(page, service, /file-relation/, next)
    await next()

    await page.getByText('系统默认匹配11对比对任务，右侧文件夹有2个文档待匹配').waitFor()
    await page.getByRole('dialog', { name: '文档比对确认' }).getByLabel('第 3 页').click()
    await page.locator('.pair-row').filter({ hasText: 'lease.pdf' }).locator('.side-0').click()
    await page.getByRole('option', { name: '租赁.pdf' }).click()
    const question = '左侧有0个文档未参与比对，右侧有1个文档未参与比对'
    await failOnce(page, service, /create-folder/, () => confirmPairs(page, question))
    await confirmPairs(page, question)

    await button(listRow(page, '去年'), '展开').click()
    await page.locator('.file-list-of-folder').getByText('共 12 条').waitFor()
    const [folder] = await listed({})
    const sameNames = (await listed({ parent: folder.id, size: 20 })).filter(({ name1 }) =>
      name1?.endsWith('合同A.pdf'),
    )
    expect(sameNames.map(({ name1, name2 }) => [name1, name2]).sort()).toEqual([
      ['合同A.pdf', '合同A.pdf'],
      ['附件/合同A.pdf', '附件/合同A.pdf'],
    ])
    await button(listRow(page, 'lease.pdf'), '比对结果').click()
    await resultPage(page).shows('1 / 1')
  })

  test('two picked documents, and conversions with their downloads', { timeout: TIME_LIMIT }, async () => {
    const service = await startWebService()
    await service.api.compare({ left: before, right: after, names: ['甲.pdf', '乙.pdf'] })
    const page = await openList(client, service, 'RUMIK')
    for (const index of [1, 0]) await page.locator('.document-name .el-checkbox').nth(index).click()
    await button(page, '比对选择文档').click()
    await slot(page, 0).getByText('甲.pdf').waitFor()
    await button(page, '开 始').click()
    await expect.poll(() => button(listRow(page, '甲.pdf'), '比对结果').count(), { timeout: 60_000 }).toBe(2)

    await button(page, '格式管理').click()
    const dialog = page.getByRole('dialog', { name: '格式管理' })
    const area = dialog.locator('.el-upload-dragger')
    const [word, pdf] = writeDocuments({ '合同.docx': makeDocx(paragraph('价款')), '合同.pdf': before })
    await dropFiles(area, [pdf, word])
    await closeToast(page, '上传文件格式不正确')
    await dialog.getByRole('cell', { name: '合同.docx' }).waitFor()

    await dialog.getByRole('tab', { name: 'PDF 转 Word' }).click()
    service.faults.add({ call: /^POST \/diff\/convert-pdf$/, times: 1, fail: { status: 500 } })
    await dropFiles(area, [pdf])
    await closeToast(page, '上传文档 合同.pdf 失败，请重试')
    await dropFiles(area, [pdf])
    await dialog.getByText('共 2 条').waitFor()
    await dropFiles(area, [pdf])
    await dialog.getByRole('cell', { name: '转换成功' }).nth(1).waitFor()
    await dialog.getByRole('cell', { name: '转换失败' }).getByText('转换失败').hover()
    await page.getByRole('tooltip', { name: '本地服务不能排版' }).waitFor()

    const single = await downloadArchive(page, button(dialog, '下载').first())
    expect([single.name, strFromU8(single.parts['word/document.xml'])]).toEqual([
      '合同.docx',
      expect.stringContaining('价款为100万元。'),
    ])
    await dialog.locator('thead .el-checkbox').click()
    await dialog.getByRole('columnheader', { name: '转换状态' }).locator('.el-table__column-filter-trigger').click()
    await page.locator('.el-table-filter:visible').getByText('转换失败').click()
    await button(page, '筛选').click()
    await dialog.getByText('共 2 条').waitFor()
    await expect.poll(() => dialog.locator('tbody .el-checkbox.is-checked').count()).toBe(2)
    expect(Object.keys((await downloadArchive(page, button(dialog, '批量下载'))).parts)).toEqual([
      '合同.docx',
      '合同 (2).docx',
    ])
  })
})

test('two archives: a refused one is replaced, the pairs are confirmed, and results appear', {
  timeout: TIME_LIMIT,
}, async () => {
  const service = await startWebService()
  const page = await openList('browser', service, 'ZOLTRA')
  const right = makeZip([{ name: '新版/合同乗.pdf', content: after }, { name: '新版/说明.txt' }])
  await button(page, '上传文档').click()
  await page.getByRole('tab', { name: '上传压缩包' }).click()
  await chooseFiles(page, { '旧.zip': makeZip([{ name: '../a.pdf' }]), '新.zip': right })
  await failOnce(page, service, /compressed$/, () => button(page, '开始上传').click())
  await button(page, '开始上传').click()
  await closeToast(page, '压缩包“旧.zip”无法使用：含有不安全的路径')

  await button(page, '上传文件').click()
  await chooseFiles(page, { '旧.zip': makeZip([{ name: GBK_PATH, content: before }]), '新.zip': right })
  await button(page, '开始上传').click()
  await button(page, '确认比对').click()
  await page.locator('.rows .side-1').click()
  expect(await page.getByRole('option', { name: '说明.txt' }).getAttribute('aria-disabled')).toBe('true')
  await page.keyboard.press('Escape')
  await failOnce(page, service, /compressed\/\d+/, () => confirmPairs(page, '右侧有1个文档未参与比对'))
  // this edition ignores changed figures unless it is told otherwise
  await page.locator('.upload-diff-config').getByText('全选').click()
  await confirmPairs(page, '右侧有1个文档未参与比对')

  await button(listRow(page, '旧.zip'), '展开').click()
  await button(listRow(page, '合同乗.pdf'), '比对结果').click()
  await resultPage(page).shows('1 / 1')
})
