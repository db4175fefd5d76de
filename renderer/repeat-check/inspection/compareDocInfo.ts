import type { FileMeta } from '@/session/api/similarity'

/** The properties that are held against each other, with their labels. */
export const CHECK_KEY = {
  author: '作者',
  last_modified_by: '最后一次保存者',
  created: '创建内容时间',
  modified: '最后一次保存时间',
  edited: '总编辑时间',
}

/** Which properties two documents share. One that both lack is not shared. */
export function compareDocInfo(left?: FileMeta, right?: FileMeta): { label: string; isSame: boolean }[] {
  const isSame = (key: string) => Boolean(left?.[key]) && left?.[key] === right?.[key]
  // the same first and last moment make the same time between them
  const hasSameTimes = isSame('created') && isSame('modified')
  return Object.entries(CHECK_KEY).map(([key, label]) => ({
    label,
    isSame: isSame(key) || (key === 'edited' && hasSameTimes),
  }))
}
