import { expect, test } from 'vitest'
import { makePdf } from '../fixtures/makePdf'
import { prepareEditingPages } from '../harness/editingPage'
import { LONG_TASK_MS, longestOf, traceTasks } from './traceTasks'

const LINES = 25
const LINE_LENGTH = 40
const MARKS = 100

const openEditor = await prepareEditingPages()

test(`typing into a paragraph of ${LINES * LINE_LENGTH} characters with ${MARKS} marks`, async () => {
  const charAt = (position: number) => String.fromCodePoint(0x4e00 + ((position * 37) % 600))
  const lines = Array.from({ length: LINES }, (_, line) =>
    Array.from({ length: LINE_LENGTH }, (_, column) => charAt(line * LINE_LENGTH + column)).join(''),
  )
  const { page, openAt, input } = await openEditor({ '/a.pdf': await makePdf({ pages: [{ lines }] }) })
  const marks = page.locator('.text-diff-mark')
  await openAt([80, 68])
  const original = await input.inputValue()
  expect(original.length).toBeGreaterThanOrEqual(LINES * LINE_LENGTH)

  // In turn a replacement, a deletion and an insertion.
  const edit = (char: string, mark: number) => [`改${mark}`, '', `${char}增${mark}`][mark % 3]
  const edited = [...original].map((char, at) => (at % 10 === 5 && at < 10 * MARKS ? edit(char, (at - 5) / 10) : char))
  const phases = {
    'the first edit': async () => {
      await input.fill(edited.join(''))
      await expect.poll(() => marks.count()).toBe(MARKS)
    },
    typing: async () => {
      for (const word of ['alpha', 'beta', 'gamma', 'delta']) {
        await page.keyboard.type(word, { delay: 60 })
        await marks.filter({ hasText: word }).waitFor()
      }
    },
    'writing it anew': async () => {
      await input.fill('全新的内容'.repeat(200))
      await expect.poll(() => marks.count()).toBe(1)
    },
  }
  for (const [name, run] of Object.entries(phases)) {
    const tasks = await traceTasks(page, run)
    const [work, clock] = [longestOf(tasks), longestOf(tasks, 'clock')]
    console.log(`${name}: longest task ${work.toFixed(0)} ms of work, ${clock.toFixed(0)} ms on the clock`)
    expect.soft(work, name).toBeLessThan(LONG_TASK_MS)
  }
})
