import { reactive, shallowRef } from 'vue'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { getShareUsers, type ShareUser } from '@/session/api/shares'
import { showFailure } from '@/session/errors/showFailure'

export const USERS_PER_PAGE = 8

/** The users whom a comparison could be shared with, one page of the server's at a time. */
export function useShareCandidates(ownerId: number) {
  const users = shallowRef<ShareUser[]>([])
  const total = shallowRef(0)
  const page = shallowRef(1)
  const isLoading = shallowRef(false)
  const loads = new LoadCounter()
  let keyword = ''

  async function showPage(number: number) {
    page.value = number
    isLoading.value = true
    const query = { page: number, size: USERS_PER_PAGE, exclude: ownerId, ...(keyword && { search: keyword }) }
    try {
      await loads.load('page', getShareUsers(query), ({ data }) => {
        users.value = data.items
        total.value = data.total
        isLoading.value = false
      })
    } catch (failure) {
      showFailure(failure, '获取用户列表失败')
      isLoading.value = false
    }
  }

  function search(text: string) {
    keyword = text
    return showPage(1)
  }

  return reactive({ users, total, page, isLoading, showPage, search })
}
