import { expect, test } from 'vitest'
import { parseCommandLine } from './commandLine.ts'

test('a value of --set is JSON where it can be, else text', () => {
  const pairs = ['a=true', 'b=12', 'c=.pdf,.docx', 'd=["x=1"]', 'e=', 'a=false']
  const { config } = parseCommandLine(pairs.flatMap((pair) => ['--set', pair]))
  expect(config).toEqual({ a: false, b: 12, c: '.pdf,.docx', d: ['x=1'], e: '' })
})

test.each([
  { args: '--sett a=1', says: '"--sett" is none of the options --port' },
  { args: 'a=1', says: '"a=1" is none of the options' },
  { args: '--set file_comment', says: '--set takes key=value, not "file_comment".' },
  { args: '--set =1', says: '--set takes key=value' },
  { args: '--set', says: 'argument missing' },
  { args: '--port 70000', says: '--port takes a number' },
])('$args is refused', ({ args, says }) => {
  expect(() => parseCommandLine(args.split(' '))).toThrow(says)
})
