import { expect, test } from 'vitest'
import { openBrowser, startWebService } from './harness/openBrowser'
import { makeContracts, resultPage } from './harness/resultSteps'
import { listRow } from './harness/uploadPair'

test('a difference marked wrong is pushed, found among the test sets and opened there, also after a restart', async () => {
  const first = await startWebService()
  const { id } = await first.api.compare({ ...(await makeContracts()), names: ['初稿.pdf', '终稿.pdf'] })
  const marking = (await openBrowser(first, { signedIn: await first.signInAs('admin') })).page
  await marking.goto(`#/diffResult/${id}?resultId=4`)
  await resultPage(marking).shows('4 / 5')
  const answered = (call: string) =>
    marking.waitForResponse((answer) => answer.url().endsWith(call) && answer.request().method() !== 'GET')
  await Promise.all([
    answered('/feedback'),
    marking.locator('.feedback-float-toolbar').getByText('错误', { exact: true }).click(),
  ])
  await resultPage(marking).button('推送测试集').click()
  await Promise.all([answered('/push'), resultPage(marking).button('不覆盖').click()])
  await marking.close()
  await first.api.call(`POST /compares/${id}`)
  await first.close()

  const service = await startWebService({ dataDir: first.dataDir, config: { enable_show_prediction: true } })
  const { page, problems } = await openBrowser(service, { signedIn: await service.signInAs('admin') })
  const result = resultPage(page)
  await page.goto('#/projectList')
  await page.getByText('测试集', { exact: true }).click()
  const row = listRow(page, '初稿.pdf')
  const search = page.getByPlaceholder('测试集 ID / 比对 ID / 文件名')
  await row.getByText('未修复').waitFor()
  await search.fill('别的')
  await search.press('Enter')
  await row.waitFor({ state: 'detached' })
  await search.fill('终稿')
  await result.button('查询').click()
  await row.dblclick()

  // a set lists the header's difference too
  await result.shows('1 / 6')
  // the server knows a text by its comparison, and a set is none
  await result.column('left').locator('.page').first().hover()
  await page.mouse.down()
  await page.mouse.move(300, 300, { steps: 4 })
  await page.mouse.up()
  expect(await page.locator('.tools-box, .predict-operation, .search').count()).toBe(0)
  await page.locator('.dataset-sidebar .el-table__row').click()
  await result.shows('4 / 6')
  await page.reload()
  await result.shows('4 / 6')
  await page.locator('.current-fix-result').getByText('未修复').waitFor()
  await result.button('返回').click()
  await row.waitFor()
  expect(problems).toEqual([])

  await page.goto(`#/testDatasets/${encodeURIComponent('100%')}`)
  await page.locator('.el-result').getByText('测试集不存在').waitFor()
})
