import { computed, reactive, toRef } from 'vue'
import { getShareUsers } from '@/session/api/shares'
import { usePagedRows } from '../usePagedRows'

export const USERS_PER_PAGE = 8

/** The users whom a comparison could be shared with, one page of the server's at a time. */
export function useShareCandidates(ownerId: number) {
  const selection = reactive({ page: 1, keyword: '' })
  const { rows, total, isLoading, failure, load } = usePagedRows(
    async () => {
      const { page, keyword } = selection
      const query = { page, size: USERS_PER_PAGE, exclude: ownerId, ...(keyword && { search: keyword }) }
      return (await getShareUsers(query)).data
    },
    { selection, failureText: '获取用户列表失败' },
  )

  function showPage(page: number) {
    selection.page = page
    return load()
  }

  function search(keyword: string) {
    selection.keyword = keyword
    return showPage(1)
  }

  return reactive({
    users: computed(() => [...rows.value]),
    total,
    page: toRef(selection, 'page'),
    isLoading,
    failure,
    showPage,
    search,
  })
}
