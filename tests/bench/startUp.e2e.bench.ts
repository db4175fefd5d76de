import { gzipSync } from 'node:zlib'
import { test } from 'vitest'
import { openBrowser, startWebService } from '../harness/openBrowser'
import { holdScan } from '../harness/signInSteps'

test('from the first request to a usable sign-in page', async () => {
  const service = await startWebService()
  holdScan(service)
  const { page } = await openBrowser(service)
  const scripts: Promise<Buffer>[] = []
  page.on('response', (response) => response.request().resourceType() === 'script' && scripts.push(response.body()))

  const start = performance.now()
  await page.goto('', { waitUntil: 'commit' })
  await page.getByAltText('二维码').waitFor()
  const time = performance.now() - start
  await page.getByRole('button', { name: '联系商务' }).waitFor()

  const bytes = (await Promise.all(scripts)).reduce((sum, script) => sum + gzipSync(script).length, 0)
  console.log(`QR code after ${time.toFixed(0)} ms; ${(bytes / 1000).toFixed(0)} kB of script, compressed`)
})
