import { expect, test } from 'vitest'
import { withFolders } from './withFolders'

test.each([
  { path: '合同.pdf', folder: '', name: '合同.pdf' },
  { path: '北京/合同.pdf', folder: '北京', name: '合同.pdf' },
  { path: '旧/合同.pdf', folder: '', name: '合同.pdf' },
  { path: '旧/北京/分公司/合同.pdf', folder: '北京/分公司', name: '合同.pdf' },
])('$path stands in "$folder" of the folder 旧', ({ path, folder, name }) => {
  const row = withFolders({ id: 1, type: 1, status: 3, name1: path }, { name1: '旧', name2: '新' })
  expect(row).toEqual({ id: 1, type: 1, status: 3, name1: name, folder1: folder })
})
