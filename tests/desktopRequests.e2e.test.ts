import { once } from 'node:events'
import { readFileSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { expect, test, vi } from 'vitest'
import { launchDesktop } from './harness/launchDesktop'
import { serveHttp } from './harness/serveHttp'
import { temporaryFolder } from './harness/temporaryFolder'

const MB = 1024 * 1024

/** Takes the path at the very moment at which a screen would. */
const PAGES = {
  'index.html': '<!doctype html><input type="file"><script src="start.js"></script>',
  'start.js': `Client.setAppReady()
    document.querySelector('input').onchange = ({ target }) => { target.dataset.path = target.files[0].path }`,
  'worker.js': 'fetch(location.search.slice(1)).then((answer) => answer.text()).then(postMessage)',
}

const launch = (server?: string) => launchDesktop({ server, pages: PAGES })

test('bytes cross the bridge unchanged, and the session is shared with what the page and its workers load themselves', async () => {
  const url = await serveHttp((request, response) => {
    if (request.url === '/in') response.setHeader('set-cookie', 'session=1; HttpOnly; SameSite=Lax; Max-Age=600')
    if (request.url === '/out') response.setHeader('set-cookie', 'session=; Expires=Thu, 01 Jan 1970 00:00:00 GMT')
    if (request.method === 'POST') request.pipe(response)
    else response.end(request.headers.cookie)
  })
  const { page } = await launch(url)
  const seen = await page.evaluate(async (url) => {
    const post = (path: string, data?: Uint8Array) => window.Client?.http({ method: 'POST', url: url + path, data })
    const cookies = async () => ({
      bridge: new TextDecoder().decode((await window.Client?.http({ method: 'GET', url }))?.data),
      page: await (await fetch(url)).text(),
      worker: await new Promise((resolve) => {
        new Worker(`worker.js?${url}`).onmessage = ({ data }) => resolve(data)
      }),
    })
    const sent = Uint8Array.from({ length: 1_000_000 }, (_, index) => index * 7)
    const echoed = (await post('in', sent))?.data
    const signedIn = await cookies()
    await post('out')
    return { same: echoed instanceof Uint8Array && echoed.join() === sent.join(), signedIn, signedOut: await cookies() }
  }, url)
  expect(seen).toEqual({
    same: true,
    signedIn: { bridge: 'session=1', page: 'session=1', worker: 'session=1' },
    signedOut: { bridge: '', page: '', worker: '' },
  })
})

test('only our pages get the session, only for our server, images included; no page loads a file', async () => {
  const cookies = new Map<string | undefined, string | undefined>()
  const serve = () =>
    serveHttp(({ url, headers }, response) => {
      if (url === '/in') response.setHeader('set-cookie', 'session=1; HttpOnly; SameSite=Lax; Max-Age=600')
      cookies.set(url, headers.cookie)
      response.setHeader('content-type', 'text/html').end()
    })
  // A cookie knows no ports: the other server would get it too, if `main/` did not tell the two apart.
  const [ours, other] = await Promise.all([serve(), serve()])
  const foreignPage = (await serve()).replace('127.0.0.1', 'localhost')
  const file = pathToFileURL(join(temporaryFolder(), 'secret.txt'))
  writeFileSync(file, 'secret')
  const readFile = (address: string) =>
    fetch(address).then(
      (answer) => answer.text(),
      () => 'refused',
    )

  const { page } = await launch(ours)
  await page.evaluate(
    async ({ ours, other, foreignPage }) => {
      await window.Client?.http({ method: 'GET', url: `${ours}in` })
      await fetch(`${other}other-server`)
      document.body.innerHTML = `<img src="${ours}image"><iframe src="${foreignPage}"></iframe>`
    },
    { ours, other, foreignPage },
  )
  const frame = await vi.waitUntil(() => page.frame({ url: foreignPage }), { timeout: 30_000 })
  await frame.evaluate((ours) => fetch(`${ours}foreign-frame`).then(() => {}), ours)
  await expect.poll(() => cookies.has('/image')).toBe(true)
  expect(await page.evaluate(readFile, file.href)).toBe('refused')

  await page.goto(foreignPage)
  await page.evaluate((ours) => fetch(`${ours}foreign-page`).then(() => {}), ours)
  expect(await page.evaluate(readFile, file.href)).toBe('refused')
  expect(Object.fromEntries(cookies)).toMatchObject({
    '/image': 'session=1',
    '/other-server': undefined,
    '/foreign-frame': undefined,
    '/foreign-page': undefined,
  })
})

test('a stream and an upload end with the page that asked for them', async () => {
  const closed: Promise<unknown>[] = []
  const url = await serveHttp((_, response) => {
    closed.push(once(response, 'close'))
    response.write('data: 1\n\n')
  })
  const { page } = await launch()
  await page.evaluate((url) => {
    window.Client?.httpStream({ method: 'POST', url, cancelToken: 1 })
    const data = [{ key: 'name', value: '合同' }]
    window.Client?.http({ method: 'POST', url, data, isFormData: true }).catch(() => {})
  }, url)
  await expect.poll(() => closed.length).toBe(2)
  await page.reload()
  await Promise.all(closed)
})

test('a chosen file of 200 MB travels by path, with rising progress, in little memory, and can be cancelled', async () => {
  const file = join(temporaryFolder(), '扫描件.pdf')
  writeFileSync(file, '')
  truncateSync(file, 200 * MB)
  const url = await serveHttp(async (request, response) => {
    if (request.url === '/stalled') return
    let received = 0
    for await (const chunk of request) {
      // slow enough for several samples on any machine
      if ((received + chunk.length) % (40 * MB) < chunk.length) await delay(150)
      received += chunk.length
    }
    response.end(String(received))
  })
  const { page, pid } = await launch()
  await page.setInputFiles('input', file)
  const path = await page.locator('input[data-path]').getAttribute('data-path')
  expect(path).toBe(file)

  const upload = (url: string, cancel: boolean) =>
    page.evaluate(
      async ({ url, path, cancel }) => {
        const loaded: number[] = []
        window.onmessage = ({ data: { data } }) => {
          loaded.push(data.loaded)
          if (cancel) window.Client?.cancelHttpRequest(data.cancelToken)
        }
        const data = [{ key: 'file', isFile: true as const, path }]
        const outcome = await window.Client?.http({
          method: 'POST',
          url,
          data,
          isFormData: true,
          needCheckUploadProgress: true,
          cancelToken: url,
        }).then((answer) => Number(new TextDecoder().decode(answer.data)), String)
        return { loaded, outcome }
      },
      { url, path: file, cancel },
    )
  const memory = (field: string) =>
    Number(readFileSync(`/proc/${pid}/status`, 'utf8').match(`${field}:\\s*(\\d+)`)?.[1]) * 1024
  const measured = process.platform === 'linux'
  const before = measured ? memory('VmRSS') : 0

  const { loaded, outcome } = await upload(url, false)
  expect(outcome).toBeCloseTo(200 * MB, -3)
  expect(new Set(loaded).size).toBeGreaterThan(2)
  expect(loaded).toEqual(loaded.toSorted((a, b) => a - b))
  if (measured) expect(memory('VmHWM') - before).toBeLessThan(150 * MB)

  expect((await upload(`${url}stalled`, true)).outcome).toBe('请求取消')
})
