import { xorBy } from 'lodash-es'
import { computed, reactive, shallowRef } from 'vue'
import { getShareUserList, type ShareUser, updateCompareShare } from '@/session/api/shares'
import { showFailure } from '@/session/errors/showFailure'

/** The users whom a comparison is shared with, edited here and sent as a whole. The owner is not among them. */
export function useSharedUsers(compareId: number) {
  const users = shallowRef<ShareUser[]>([])
  /** The users as the server has them; unknown until loaded. */
  const saved = shallowRef<ShareUser[]>()
  const isLoading = shallowRef(false)

  /** Sent without the server's list to start from, the edited one would take the access away from everybody else. */
  const canSave = computed(() => saved.value !== undefined && xorBy(saved.value, users.value, 'id').length > 0)
  const has = (user: ShareUser) => users.value.some(({ id }) => id === user.id)

  async function load() {
    isLoading.value = true
    try {
      saved.value = (await getShareUserList(compareId)).data
      users.value = saved.value
    } catch (failure) {
      showFailure(failure, '获取共享用户失败')
    }
    isLoading.value = false
  }

  function add(added: readonly ShareUser[]) {
    users.value = [...users.value, ...added.filter((user) => !has(user))]
  }

  function remove(removedId: number) {
    users.value = users.value.filter(({ id }) => id !== removedId)
  }

  function save(ownerName: string) {
    const others = users.value.filter(({ origin_id }) => origin_id !== ownerName)
    return updateCompareShare(compareId, { shared_users: others.map(({ shared_user }) => shared_user) })
  }

  return reactive({ users, isLoading, canSave, has, load, add, remove, save })
}
