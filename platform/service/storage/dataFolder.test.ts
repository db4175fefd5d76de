import { existsSync, mkdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { makePdf } from '@tests/fixtures/makePdf'
import { ApiClient } from '@tests/harness/ApiClient'
import { startTestService } from '@tests/harness/startTestService'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { expect, onTestFinished, test, vi } from 'vitest'
import { digest } from './secrets'

const create = async (api: ApiClient) => (await api.call<{ id: number }>('POST /compares/new', {})).id

test('with a damaged note of the last id, the next id follows the highest folder', async () => {
  const { api, dataDir, close } = await startTestService()
  expect([await create(api), await create(api)]).toEqual([1, 2])
  await close()
  writeFileSync(join(dataDir, 'last-id.json'), '\0\0')
  expect(await create((await startTestService({ dataDir })).api)).toBe(3)
})

test.each(['', '{}', '{"lastId":2,"accounts":[null]}'])(
  'an account file of "%s" ends the start, and stays',
  async (text) => {
    const dataDir = temporaryFolder()
    const file = join(dataDir, 'account.json')
    writeFileSync(file, text)
    await expect(startTestService({ dataDir })).rejects.toThrow(`${file} is damaged: put a copy back`)
    expect(readFileSync(file, 'utf8')).toBe(text)
  },
)

test("after the account file is deleted, no new account inherits another's comparisons", async () => {
  const first = await startTestService()
  await create(await first.signInAs('li'))
  await first.close()
  rmSync(join(first.dataDir, 'account.json'))
  const second = await startTestService({ dataDir: first.dataDir })
  expect(await (await second.signInAs('wang')).row(1)).toBeUndefined()
})

test('a second service on the same folder is refused before it touches it', async () => {
  const { dataDir } = await startTestService()
  const arriving = join(dataDir, 'incoming/upload')
  writeFileSync(arriving, 'half a file')
  await expect(startTestService({ dataDir })).rejects.toThrow('Another service is using')
  expect(readFileSync(arriving, 'utf8')).toBe('half a file')
})

test('a file in place of the folder ends the start with a sentence', async () => {
  const dataDir = join(temporaryFolder(), 'file')
  writeFileSync(dataDir, '')
  await expect(startTestService({ dataDir })).rejects.toThrow(`The service cannot write to ${dataDir}: choose another`)
})

// Windows keeps the lock elsewhere
test.skipIf(process.platform === 'win32')('so does a temporary folder that is missing', async () => {
  const [dataDir, missing] = [temporaryFolder(), join(temporaryFolder(), 'missing')]
  onTestFinished(() => void vi.unstubAllEnvs())
  vi.stubEnv('TMPDIR', missing)
  await expect(startTestService({ dataDir })).rejects.toThrow(
    `cannot use the temporary folder ${missing}: choose another`,
  )
})

test("a folder from before there were accounts is the local user's, whose session goes on", async () => {
  const dataDir = temporaryFolder()
  const comparison = { id: 7, uuid: 'u', type: 1, parent: -1, status: 16, config: {}, created_utc: 1, upload_at: 1 }
  mkdirSync(join(dataDir, 'comparisons/7'), { recursive: true })
  writeFileSync(join(dataDir, 'comparisons/7/comparison.json'), JSON.stringify(comparison))
  writeFileSync(
    join(dataDir, 'account.json'),
    JSON.stringify({ agreed: true, secrets: { [digest('old')]: 'session' } }),
  )

  const { api, url } = await startTestService({ dataDir })
  const returning = Object.assign(new ApiClient(url), { cookie: 'tavrelle_session=old' })
  await expect(returning.call('GET /user/info')).resolves.toMatchObject({ id: 1, show_service_agreement: false })
  expect(await api.row(7)).toMatchObject({ uid: 1, nickname: '本机用户' })
})

test.runIf(existsSync('/dev/full'))(
  'on a full disk a comparison fails with that reason, and the service goes on',
  async () => {
    const { api, dataDir, jobs } = await startTestService()
    const pdf = await makePdf({ pages: ['价款十元'] })
    jobs.stop()
    const id = await api.upload({ left: pdf, right: pdf })
    const noRoomFor = (name: string) => symlinkSync('/dev/full', join(dataDir, `comparisons/${id}/${name}.draft`))
    noRoomFor('result.json')
    noRoomFor('comparison.json')
    jobs.start()
    expect(await api.ended(id)).toMatchObject({ status: 4, err_msg: '服务器磁盘空间不足' })
    expect(await api.compare({ left: pdf, right: pdf })).toMatchObject({ total_diff: 0 })
  },
)

test('a result that an earlier version wrote in one file still opens and is exported', async () => {
  const { api, dataDir } = await startTestService()
  const [left, right] = [await makePdf({ pages: ['价款十元'] }), await makePdf({ pages: ['价款百元'] })]
  const { id } = await api.compare({ left, right })
  const texts = () => api.call(`POST /compares/${id}/contexts`, { diff_ids: [1] })
  const written = await texts()
  const file = join(dataDir, `comparisons/${id}/result.json`)
  const contexts = JSON.parse(readFileSync(`${file}.contexts`, 'utf8'))
  writeFileSync(file, JSON.stringify({ ...JSON.parse(readFileSync(file, 'utf8')), contexts }))
  rmSync(`${file}.contexts`)
  expect(await texts()).toEqual(written)
  expect((await api.fetch(`GET /compares/${id}/excel`)).status).toBe(200)
})

test('a session ends after 30 days; one that was stored without a time counts from the next start', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { api, dataDir, close } = await startTestService()
  const file = join(dataDir, 'account.json')
  const pass = (days: number) => vi.setSystemTime(Date.now() + days * 24 * 3600 * 1000)
  async function restart() {
    const { url, close } = await startTestService({ dataDir })
    return { close, returning: Object.assign(new ApiClient(url), { cookie: api.cookie }) }
  }
  await close()
  const stored = JSON.parse(readFileSync(file, 'utf8'))
  stored.accounts[0].sessions = Object.keys(stored.accounts[0].sessions)
  writeFileSync(file, JSON.stringify(stored))

  pass(40)
  const first = await restart()
  await expect(first.returning.call('GET /user/info')).resolves.toMatchObject({ id: 1 })
  await first.close()
  pass(20)
  const { returning } = await restart()
  await expect(returning.call('GET /user/info')).resolves.toMatchObject({ id: 1 })
  pass(11)
  await expect(returning.call('GET /user/info')).rejects.toMatchObject({ httpStatus: 401 })
})
