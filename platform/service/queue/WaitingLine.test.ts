import { expect, test } from 'vitest'
import { WaitingLine } from './WaitingLine'

test('two run at a time, then whoever came first; a failure makes room too, and who has gone is passed over', async () => {
  const line = new WaitingLine(2)
  const begun: string[] = []
  function come(name: string) {
    const caller = new AbortController()
    const work = { finish() {}, fail(_reason: string) {} }
    const begin = () => {
      begun.push(name)
      return new Promise<void>((finish, fail) => Object.assign(work, { finish, fail }))
    }
    return Object.assign(work, { over: line.run(begin, caller.signal), leave: () => caller.abort('gone') })
  }

  const [a, b, c, d, e] = ['a', 'b', 'c', 'd', 'e'].map(come)
  c.leave()
  await expect(c.over).rejects.toBe('gone')
  expect(begun).toEqual(['a', 'b'])
  b.fail('broken')
  await expect(b.over).rejects.toBe('broken')
  await expect.poll(() => begun).toEqual(['a', 'b', 'd'])
  a.finish()
  await expect.poll(() => begun).toEqual(['a', 'b', 'd', 'e'])

  // both places are free again, and no others
  d.finish()
  e.finish()
  await Promise.all([d.over, e.over])
  for (const name of ['f', 'g', 'h']) come(name)
  expect(begun.join('')).toBe('abdefg')
})
