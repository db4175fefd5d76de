/*
 * Runs the word search on a three-page PDF that is made and read back once, then shared by the
 * tests, since the search changes nothing in it. Each case of the table gives its hits as pairs of
 * a page, counted from 0, and the number of text lines that the hit covers. The last test builds
 * its document by hand instead, to reach the limit on hits.
 */
import { makePdf } from '@tests/fixtures/makePdf'
import { beforeAll, expect, test } from 'vitest'
import { readPdf } from '../documents/readPdf'
import { type DocumentText, PLACE_SIZE, type TextBlock } from './DocumentText'
import { searchText } from './searchText'
import { toDocumentText } from './storeDocumentText'

let document: DocumentText

beforeAll(async () => {
  // The small line at the top recurs on each page. With it, 'seller' in any case is found six
  // times: three on page 0 (header, 'Seller', 'reseller'), one on page 1, two on page 2.
  const page = (lines: string[]) => ({ lines, texts: [{ text: 'Draft of the Seller', x: 72, y: 30, size: 9 }] })
  const pages = [
    page([
      'The Seller shall deliver the goods (a+b) to the reseller and bears the respon-',
      'sibility for them until they have been accepted in writing by the other',
      'party. This theme is final.',
    ]),
    page(['乙方逾期交付设备的，每逾期一日应当按照合同总价款的千分之一向甲方承担违约', '责任。中华人民共和国的人民。']),
    { ...page(['Signed by the seller.']), images: [{ box: [110, 64, 112, 72] as const }] },
  ]
  document = toDocumentText(await readPdf(await makePdf({ pages }), 'a.pdf'))
})

test.each([
  {
    name: 'any case, headers before their pages',
    word: 'seller',
    found: [
      [0, 1],
      [0, 1],
      [0, 1],
      [1, 1],
      [2, 1],
      [2, 1],
    ],
  },
  {
    name: 'by case',
    word: 'seller',
    case_sensitive: true,
    found: [
      [0, 1],
      [2, 1],
    ],
  },
  { name: 'whole words', word: 'seller', case_sensitive: true, whole_word: true, found: [[2, 1]] },
  { name: 'a hyphenated word', word: 'responsibility', whole_word: true, found: [[0, 2]] },
  { name: 'half of one is no word', word: 'sibility', whole_word: true, found: [] },
  { name: 'a blank at a line’s end', word: 'other  party', found: [[0, 2]] },
  { name: 'a blank is not left out', word: 'otherparty', found: [] },
  { name: 'Chinese over a line’s end', word: '违约责任', found: [[1, 2]] },
  { name: 'part of a Chinese word', word: '共和', found: [[1, 1]] },
  { name: 'is no whole one', word: '共和', whole_word: true, found: [] },
  { name: 'over an icon', word: 'signed by', found: [[2, 1]] },
  { name: 'an icon in the word is a blank', word: 'signed\ufffcby', found: [[2, 1]] },
  { name: 'signs are plain text', word: '(a+b)', found: [[0, 1]] },
  { name: 'and match nothing else', word: '.*', found: [] },
  { name: 'blanks alone', word: ' ', found: [] },
])('$name', async ({ word, whole_word = false, case_sensitive = false, found }) => {
  const hits = await searchText(document, { word, whole_word, case_sensitive })
  // Counts lines by the bottom edges of the boxes in steps of 6, so that small differences within
  // a line do not count: 100 and 101 both give 17.
  const linesOf = ({ chars }: (typeof hits)[number]) => new Set(chars.map(({ box }) => Math.round(box[3] / 6))).size
  expect(hits.map((hit) => [hit.page, linesOf(hit)])).toEqual(found)
})

test('a page’s hits come from the top down', async () => {
  const hits = await searchText(document, { word: 'seller', whole_word: true, case_sensitive: false })
  const tops = hits.filter(({ page }) => page === 0).map(({ chars }) => chars[0].box[1])
  // `toSorted` leaves `tops` as it is, so the order of the hits is compared with a sorted copy.
  // The header must come first, although its text stands behind the body.
  expect(tops).toEqual(tops.toSorted((a, b) => a - b))
})

test('a frequent character is found in all its places; a document of nothing else is refused', async () => {
  const search = (size: number) => {
    // The blocks adjoin and ascend, as the search needs to find the block of a character.
    const blocks = [0, 1, 2].map((page): TextBlock => {
      return { type: 'paragraph', page, outline: [0, 0, 1, 1], from: size * page, to: size * (page + 1) }
    })
    const text = '的'.repeat(3 * size)
    // All places are zero, because only the number and the pages of the hits are looked at.
    const long = { text, blocks, looks: [], places: new Float32Array(text.length * PLACE_SIZE) }
    return searchText(long, { word: '的', whole_word: false, case_sensitive: false })
  }
  const hits = await search(3000)
  expect([hits.length, hits.at(-1)?.page]).toEqual([9000, 2])
  // Three pages of 20,000 make 60,000 hits, over the limit of 50,000, while the 9,000 above stay
  // below it.
  await expect(search(20_000)).rejects.toThrow('匹配超过 50000 项')
})
