import { useRouter } from 'vue-router'
import { t } from '@/base/i18n'
import { askToConfirm } from '@/base/notices/askToConfirm'
import type { ListFunctions } from '@/lists/listFunctions'
import { roAdminEnabled } from '@/lists/rowRules'
import { isExcelFile } from '@/session/api/fileKinds'
import type { SimilarityCompare, SimilarityProject } from '@/session/api/similarity'
import { isEdition } from '@/session/edition'
import { reportOutcome } from '@/session/errors/reportOutcome'
import { saveFileAnswer } from '@/session/saveFileAnswer'
import { store } from '@/store/store'
import { pairRoute } from '../pairRoute'
import { askProjectName } from './askProjectName'
import { toFraction } from './thresholdPercent'
import type { ReParsing } from './usePairList'
import { findUpload, type ProjectList } from './useProjectList'

/** What the rows of projects and of their pairs can ask of the page. */
export function useProjectActions(
  list: ProjectList,
  findPairList: (projectId: number) => ReParsing | undefined,
): Partial<ListFunctions<SimilarityProject>> {
  const router = useRouter()

  function checkDiffResult(pair: SimilarityCompare) {
    const isHybrid = isExcelFile(pair.name1) && !isExcelFile(pair.name2)
    router.push(pairRoute(pair, { isHybrid, containerId: pair.container_id ?? pair.containerId ?? pair.id }))
  }

  async function editProjectName({ id, name: current }: SimilarityProject) {
    askProjectName(current, async (name) => {
      const change = store.dispatch('repeatCheckModule/editSimilarityProjectName', { id, data: { name } })
      const isSaved = await reportOutcome(change, t('修改成功'))
      if (isSaved) list.fetchFileList()
      return isSaved
    })
  }

  async function handleRemoveDoc({ id }: SimilarityProject) {
    if (!(await askToConfirm(t('确认删除此查重项目？'), t('确认操作')))) return
    const isRemoved = await reportOutcome(store.dispatch('repeatCheckModule/removeCompareItem', id), t('删除项目成功'))
    if (!isRemoved) return void list.lookAgain()
    findUpload(id)?.sources.cancel()
    await list.reloadAfterRemoval()
  }

  async function handelReAnalysis({ id, config = {} }: SimilarityCompare) {
    const project = list.rows.find(({ items }) => items?.includes(id))
    if (!project) return
    const threshold = config.similar_threshold
    const data = { config: { ...config, similar_threshold: threshold && toFraction(threshold) } }
    await findPairList(project.id)?.setReParsing(id, data)
  }

  return {
    roAdminEnabled,
    checkDiffResult,
    editProjectName,
    handleRemoveDoc,
    handelReAnalysis,
    isShowRemoveDocBtn: (project) => !(isEdition('YARDO-PEM') ? project.is_shared : project.is_demo),
    isShowReAnalysisBtn: (pair) => 'similarity' in pair,
    downloadDiffExcel: (id) => saveFileAnswer(store.dispatch('repeatCheckModule/exportSimilarityResult', id)),
    downloadOriginalFile: (fileId, cmp_id) =>
      saveFileAnswer(store.dispatch('repeatCheckModule/downloadFile', { fileId, params: { cmp_id } })),
    async reAnalysis(request) {
      await store.dispatch('repeatCheckModule/reAnalysis', request)
      list.fetchFileList()
    },
  }
}
