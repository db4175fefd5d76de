import { makePdf, type PageSpec } from '@tests/fixtures/makePdf'
import { summarize } from '@tests/fixtures/summarize'
import { expect, test } from 'vitest'
import type { Passage } from '../documents/Passage'
import { readPdf } from '../documents/readPdf'
import { tokenizeNode } from '../documents/tokenize'
import { compareDocuments } from './compareDocuments'

const TEXTS = ['The rent is paid in advance.', 'Bird insures the house.', 'Signed for Ames:']
const atFoot = { box: [400, 740, 460, 800], grey: 7 } as const
const besideName = { box: [200, 100, 260, 160], grey: 7 } as const

const print = (isSigned: boolean) =>
  makePdf({
    pages: TEXTS.map((text, page): PageSpec => {
      return { lines: [text], images: isSigned && page === 2 ? [atFoot, besideName] : [atFoot] }
    }),
  })

test.each([
  { name: 'is there', isSigned: true, found: [] },
  { name: 'is missing', isSigned: false, found: ['para_delete: [图片]>'] },
])('a seal at the foot of each page stands beside a signature, too, where it $name', async ({ isSigned, found }) => {
  const printed = await readPdf(await print(isSigned), 'b.pdf')
  const [{ tokens }] = printed.page_footer
  const seal = (): Passage => ({ kind: 'paragraph', numbering: 0, tokens: [{ ...tokens[0], chars: [] }] })
  const body = TEXTS.map((text, id): Passage => {
    return { kind: 'paragraph', numbering: 0, tokens: tokenizeNode(id, [{ text }]) }
  })
  const word = { body: [...body, seal()], page_header: [], page_footer: [seal()], pages: [] }
  expect(summarize(compareDocuments(word, printed))).toEqual(found)
})
