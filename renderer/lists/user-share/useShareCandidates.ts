import { computed, reactive, shallowRef } from 'vue'
import { getShareUsers } from '@/session/api/shares'
import { usePagedRows } from '../usePagedRows'

export const USERS_PER_PAGE = 8

/** The users whom a comparison could be shared with, one page of the server's at a time. */
export function useShareCandidates(ownerId: number) {
  const page = shallowRef(1)
  let keyword = ''
  const { rows, total, isLoading, failure, load } = usePagedRows(async () => {
    const query = { page: page.value, size: USERS_PER_PAGE, exclude: ownerId, ...(keyword && { search: keyword }) }
    return (await getShareUsers(query)).data
  }, '获取用户列表失败')

  function showPage(number: number) {
    page.value = number
    return load()
  }

  function search(text: string) {
    keyword = text
    return showPage(1)
  }

  return reactive({ users: computed(() => [...rows.value]), total, page, isLoading, failure, showPage, search })
}
