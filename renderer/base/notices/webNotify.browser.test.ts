import 'element-plus/dist/index.css'
import { expect, test } from 'vitest'
import { webNotify } from './webNotify'

test('only the last notification stays, and an unknown kind is an information', async () => {
  webNotify('error', 'first', 'a', { duration: 0 })
  webNotify('other', 'second', 'b', { duration: 0 })
  const titles = () => [...document.querySelectorAll('.el-notification__title')].map((title) => title.textContent)
  await expect.poll(titles).toEqual(['second'])
  expect(document.querySelector('.el-notification--info')).not.toBeNull()
})
