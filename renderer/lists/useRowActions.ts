import { useRouter } from 'vue-router'
import { t } from '@/base/i18n'
import { askToConfirm } from '@/base/notices/askToConfirm'
import { isEdition } from '@/session/edition'
import { reportOutcome } from '@/session/errors/reportOutcome'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import { saveFileAnswer } from '@/session/saveFileAnswer'
import { store } from '@/store/store'
import type { CompareList } from './useCompareList'
import type { FindSubList } from './useFolderList'

/** Opening, downloading and removing, for the rows of the list and of its sub-lists. */
export function useRowActions(list: CompareList, findSubList: FindSubList) {
  const router = useRouter()

  function checkDiffResult({ id, uuid, config }: CompareRecord) {
    const isHtml = isEdition('ZOLTRA') && (config?.compare_result_mode === 'html' || config?.is_html_compare)
    const target = {
      name: isHtml ? 'HtmlDiffResult' : 'diffResult',
      params: { id: store.state.config.show_real_cmp_id ? id : uuid },
      query: list.feedbackWrongOnly ? { feedback: 'wrong' } : {},
    }
    if (isEdition('MUROV')) window.open(router.resolve(target).href)
    else router.push(target)
  }

  async function handleRemoveDoc({ id, parent }: CompareRecord) {
    if (!(await askToConfirm(t('确认移除此比对任务？'), t('确认操作')))) return
    const isRemoved = await reportOutcome(store.dispatch('projectListModule/removeCompareItem', id), t('移除成功'))
    const subList = findSubList(parent)
    // it may have been removed in another tab
    if (!isRemoved) return (subList?.getList ?? list.fetchFileList)({ loading: false, quiet: true })
    const otherPicks = store.state.projectListModule.compareCheckedFiles.filter((pick) => pick.id !== id)
    store.dispatch('projectListModule/setCompareCheckedFiles', otherPicks)

    const shortened = subList ?? list
    shortened.deleteCheckUpdateListPage()
    subList?.getList()
    // for a pair too: its folder's row shows the sum of them all
    await list.fetchFileList({ loading: !subList })
  }

  return {
    checkDiffResult,
    handleRemoveDoc,
    downloadDiffExcel: (id: number) => saveFileAnswer(store.dispatch('projectListModule/exportDiffResult', id)),
    downloadOriginalFile: (fileId: number, compareId: number) =>
      saveFileAnswer(store.dispatch('projectListModule/downloadFile', { fileId, params: { cmp_id: compareId } })),
  }
}
