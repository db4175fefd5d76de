import { expect, test } from 'vitest'
import { listDocuments } from './chosenFolders'

const folderOf = (paths: string) => ({
  folder: '',
  files: paths.split(' ').map((path) => Object.defineProperty(new File([], ''), 'webkitRelativePath', { value: path })),
  columnPaths: [],
})

test.each([
  { name: 'by their own names, in the order of numbers', paths: '旧/10.pdf 旧/附件/2.pdf', names: '2.pdf 10.pdf' },
  { name: 'by path once two share a name', paths: '旧/a.pdf 旧/附件/a.pdf', names: '附件/a.pdf a.pdf' },
  { name: 'also when capitals tell them apart', paths: '旧/A.pdf 旧/附件/a.pdf', names: '附件/a.pdf A.pdf' },
  { name: 'from macOS as from anywhere', paths: '旧/ガイド.pdf'.normalize('NFD'), names: 'ガイド.pdf' },
])('documents go $name', ({ paths, names }) => {
  const [left, right] = listDocuments([folderOf(paths), folderOf('新/x.pdf')])
  expect([left, right].map((side) => side.map(({ name }) => name).join(' '))).toEqual([names, 'x.pdf'])
})
