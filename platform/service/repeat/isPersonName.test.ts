import { expect, test } from 'vitest'
import { isPersonName } from './isPersonName'

test.each([
  { what: 'names', is: true, texts: ['李明', '张敏', '王建国', '赵一一', '高峰', '江山', '高洁', '周树人', '郑月娥'] },
  { what: 'names with two surnames or a long one', is: true, texts: ['范徐丽泰', '欧阳娜娜', '司马光', '诸葛亮'] },
  { what: 'names of other forms', is: true, texts: ['阿凡提·买买提', 'John Smith'] },
  {
    what: 'posts',
    is: false,
    texts: ['安全员', '施工员', '质检员', '计量员', '钟点工', '申请人', '安全主任', '施工队长', '高工'],
  },
  { what: 'duties', is: false, texts: ['全面负责', '施工管理', '计划', '安装', '路桥', '房建'] },
  {
    what: 'fields',
    is: false,
    texts: ['手机', '姓名', '单位', '毕业院校', '任职', '年龄', '金额', '高级', '安保部', '施工组', '安全科', '江苏省'],
  },
])('$what', ({ is, texts }) => {
  expect(texts.filter((text) => isPersonName(text) !== is)).toEqual([])
})
