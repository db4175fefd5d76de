import { expect, test } from 'vitest'
import type { FileComment } from '@/session/protocol/FileComment'
import { layOutMarkers } from './layOutMarkers'

const docSize = { headerHeight: 40, docHeight: 2000, pagesHeight: [900, 900], pageMargin: 10, scale: 1 }

function thread(page: number, top: number, ...writtenIn: number[]): FileComment {
  const entry = { id: 1, ufid: 1, comment_id: 1, uid: 1, uname: '', text: '', created_utc: 0 }
  return {
    id: top,
    boxes: [{ page, box: [0, top, 9, top + 9] }],
    content: writtenIn.map((cmp_id) => ({ ...entry, cmp_id })),
  }
}

const crowded = [thread(0, 37.5, 1), thread(0, 41, 2), thread(0, 43, 2, 1)]

test.each([
  {
    name: 'beside their boxes',
    threads: [thread(0, 30, 1), thread(1, 30, 1)],
    compareId: 1,
    shown: [
      [90, 1],
      [1000, 1],
    ],
  },
  {
    name: 'with history: all, stacked',
    threads: crowded,
    shown: [
      [100, 1],
      [114, 1],
      [128, 2],
    ],
  },
  {
    name: 'without: a hidden one keeps its room',
    threads: crowded,
    compareId: '1',
    shown: [
      [100, 1],
      [128, 1],
    ],
  },
  { name: 'no box, no marker', threads: [{ ...thread(0, 30, 1), boxes: [] }], shown: [] },
])('$name', ({ threads, compareId, shown }) => {
  expect(layOutMarkers(threads, docSize, compareId).map(({ top, content }) => [top, content.length])).toEqual(shown)
})
