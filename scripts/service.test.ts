import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { readdirSync } from 'node:fs'
import { request } from 'node:http'
import { join } from 'node:path'
import { fillerParagraphs, typeset } from '@tests/fixtures/typeset'
import { ApiClient } from '@tests/harness/ApiClient'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { expect, onTestFinished, test } from 'vitest'
import { ROOT } from './paths.ts'

async function launch(dataDir: string) {
  const command = ['--import', 'tsx', 'scripts/service.ts', '--port', '0', '--data', dataDir]
  const child = spawn(process.execPath, command, { cwd: ROOT, stdio: ['ignore', 'pipe', 'inherit'] })
  const exited = once(child, 'exit')
  const kill = async () => {
    child.kill('SIGKILL')
    await exited
  }
  onTestFinished(kill)
  const [address] = await once(child.stdout, 'data')
  return { kill, api: await new ApiClient(String(address).trim()).signIn() }
}

test('killed during an upload and a comparison, it loses nothing finished and takes up the rest', async () => {
  const dataDir = temporaryFolder()
  const incoming = () => readdirSync(join(dataDir, 'incoming'))
  const [short, long] = await Promise.all([typeset(fillerParagraphs(3)), typeset(fillerParagraphs(1500))])
  const first = await launch(dataDir)
  const finished = await first.api.compare({ left: short, right: short })

  const { access_token } = await first.api.call<{ access_token: string }>('GET /token')
  const headers = { authorization: `Bearer ${access_token}`, 'content-type': 'multipart/form-data; boundary=x' }
  request(`${first.api.url}api/v1/compare`, { method: 'POST', headers })
    .on('error', () => {})
    .write('--x\r\nContent-Disposition: form-data; name="file1"; filename="a.pdf"\r\n\r\n%PDF-1.7 and half a file')
  await expect.poll(incoming).toHaveLength(1)

  const running = await first.api.upload({ left: long, right: long })
  const waiting = await first.api.upload({ left: short, right: short })
  expect([(await first.api.row(running))?.status, (await first.api.row(waiting))?.status]).toEqual([2, 1])
  await first.kill()

  const { api } = await launch(dataDir)
  expect(incoming()).toEqual([])
  expect(await api.row(finished.id)).toEqual(finished)
  await expect(api.call(`GET /compares/${finished.id}/data`)).resolves.toMatchObject({ result: [] })
  expect(await api.ended(running)).toMatchObject({ status: 3, total_diff: 0 })
  expect(await api.ended(waiting)).toMatchObject({ status: 3 })
})
