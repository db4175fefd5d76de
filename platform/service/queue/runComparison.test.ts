import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { makeXlsx } from '@tests/fixtures/makeXlsx'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { range } from 'lodash-es'
import { expect, onTestFinished, test, vi } from 'vitest'
import { runComparison } from './runComparison'

/** In milliseconds. */
const TIME_OF_A_SHEET = 15_000

vi.mock('../office/workbook/layOutSheet', async (original) => {
  const actual = await original<typeof import('../office/workbook/layOutSheet')>()
  const layOutSheet: typeof actual.layOutSheet = (...sheet) => {
    vi.setSystemTime(Date.now() + TIME_OF_A_SHEET)
    return actual.layOutSheet(...sheet)
  }
  return { ...actual, layOutSheet }
})

test('a workbook with many large sheets is not taken for one that hangs', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const folder = temporaryFolder()
  const workbook = makeXlsx(...range(10).map((number) => ({ name: `Sheet ${number}`, rows: [[number]] })))
  const documentAt = (name: string) => {
    writeFileSync(join(folder, name), workbook)
    return { name, path: join(folder, name) }
  }

  const signs = [Date.now()]
  await runComparison(
    { documents: [documentAt('a.xlsx'), documentAt('b.xlsx')], config: {}, resultPath: join(folder, 'result') },
    () => signs.push(Date.now()),
  )
  const silences = [...signs.slice(1), Date.now()].map((sign, index) => sign - signs[index])
  expect(Math.max(...silences)).toBeLessThan(120_000)
})
