import { onScopeDispose, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { t } from '@/base/i18n'
import { notification } from '@/base/notices/notification'
import { downloadHTML } from '@/session/api/files'
import { downloadShareHTML } from '@/session/api/shares'
import { showFailure } from '@/session/errors/showFailure'
import type { CompareId, Side } from '@/session/protocol/DiffRecord'
import { store } from '@/store/store'
import { compareIdOf } from '../DiffResult/compareIdOf'

/** Loads the HTML result that the address or the share names. Record and differences go into the store. */
export function useHtmlResultLoad() {
  const route = useRoute()
  const { shareModule, htmlDiffResultModule: result } = store.state

  const loadNumber = shallowRef(0)
  /** Set once both documents and the differences are there. */
  const html = shallowRef<Record<Side, string>>()
  /** Why nothing is shown. */
  const failure = shallowRef<string>()

  function fetchCompareInfo() {
    if (shareModule.shareKey) return store.dispatch('htmlDiffResultModule/getShareCompareInfo', shareModule.shareKey)
    return store.dispatch('htmlDiffResultModule/getCompareInfo', { compareId: compareIdOf(route), params: {} })
  }

  function fetchDiffResult(compareId: CompareId) {
    if (shareModule.shareKey) return store.dispatch('htmlDiffResultModule/getShareDiffResult', shareModule.shareKey)
    return store.dispatch('htmlDiffResultModule/getDiffResult', compareId)
  }

  async function getHtmlStr(compareId: CompareId, fileId: number): Promise<string> {
    const bytes = shareModule.shareKey
      ? downloadShareHTML(shareModule.shareKey, fileId, store.getters['shareModule/sharePasswordParams'])
      : downloadHTML(compareId, fileId)
    return new TextDecoder().decode(await bytes)
  }

  function unload() {
    loadNumber.value++
    html.value = undefined
    failure.value = undefined
    store.commit('htmlDiffResultModule/RESET_DIFF_RESULT')
  }

  async function init() {
    unload()
    const own = loadNumber.value
    try {
      const record = await fetchCompareInfo()
      if (!record) return
      const { id = record.cmp_id } = result.compareDetail
      const [left, right] = await Promise.all([
        getHtmlStr(id, record.file1_id),
        getHtmlStr(id, record.file2_id),
        fetchDiffResult(id),
      ])
      if (own !== loadNumber.value) return
      if (left && right) html.value = { left, right }
      else {
        failure.value = t('文档内容为空')
        notification.warning(failure.value)
      }
    } catch (error) {
      if (own !== loadNumber.value) return
      failure.value = showFailure(error)
    }
  }

  watch(() => compareIdOf(route), init, { immediate: true })
  onScopeDispose(unload)

  return { loadNumber, html, failure, init }
}
