import { shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { t } from '@/base/i18n'
import { notification } from '@/base/notices/notification'
import { readServerHtml } from '@/comparison/html-viewer/readServerHtml'
import { downloadHTML } from '@/session/api/files'
import { downloadShareHTML } from '@/session/api/shares'
import type { CompareId, Side } from '@/session/protocol/DiffRecord'
import { store } from '@/store/store'
import { compareIdOf } from '../DiffResult/compareIdOf'
import { useGivenLinks } from '../useGivenLinks'
import { useNewestLoad } from '../useNewestLoad'

/** Loads the HTML result that the address or the share names. Record and differences go into the store. */
export function useHtmlResultLoad() {
  const route = useRoute()
  const { shareModule, htmlDiffResultModule: result } = store.state

  /** Each load is shown by a view of its own, from its start. */
  const loadNumber = shallowRef(0)
  /** Set once both documents and the differences are there. */
  const html = shallowRef<Record<Side, string>>()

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
    return readServerHtml(await bytes)
  }

  function unload() {
    loadNumber.value++
    html.value = undefined
    store.commit('htmlDiffResultModule/RESET_DIFF_RESULT')
  }

  async function load(isLate: () => boolean) {
    const record = await fetchCompareInfo()
    if (!record) return
    const { id = record.cmp_id } = result.compareDetail
    const [left, right] = await Promise.all([
      getHtmlStr(id, record.file1_id),
      getHtmlStr(id, record.file2_id),
      fetchDiffResult(id),
    ])
    if (isLate()) return
    if (left && right) html.value = { left, right }
    else {
      progress.failure = t('文档内容为空')
      notification.warning(progress.failure)
    }
  }

  const { progress, init } = useNewestLoad({ load, unload })
  watch(() => compareIdOf(route), init, { immediate: true })
  useGivenLinks(init)

  return { loadNumber, html, progress, init }
}
